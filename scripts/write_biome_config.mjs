// Writes biome.json. The import directions are one ordered list here and some thirty rules there.
import { writeFileSync } from 'node:fs';
import { tsImport } from 'tsx/esm/api';

/** From the top: a folder may import from the folders that stand below it, never from those above. */
const folders = [
  'testing',
  'app',
  'modules',
  'markdown',
  'widgets',
  'ai',
  'data',
  'core',
  'platform',
  'models',
  'markdown_text',
  'base',
];

/** From the bottom: a feature may import features that stand in an earlier group. */
const { featureOrder: features } = await tsImport('../src/app/feature_order.ts', import.meta.url);

/** A neighbouring folder is reached by its last name alone. */
const pathsTo = (name) => [`@/${name}/**`, `**/../${name.split('/').at(-1)}/**`];

const close = (includes, names, message) => ({
  includes,
  linter: {
    rules: {
      style: {
        noRestrictedImports: {
          level: 'error',
          options: { patterns: [{ group: names.flatMap(pathsTo), message }] },
        },
      },
    },
  },
});

/** The tools of the tests stand above everything, and yet the tests beside each file may use them. */
const restrict = (folder, names, message) => [
  close([`${folder}/**`], names, message),
  close(
    [`${folder}/**/*.test.ts`, `${folder}/**/*.test.tsx`],
    names.filter((name) => name !== 'testing'),
    message,
  ),
];

const overrides = folders
  .slice(1)
  .filter((folder) => folder !== 'modules')
  .flatMap((folder) =>
    restrict(
      `src/${folder}`,
      folders.slice(0, folders.indexOf(folder)),
      `"${folder}" stands below this folder and may not import from it.`,
    ),
  );
features.forEach((group, index) => {
  for (const feature of group) {
    const closed = features
      .slice(index)
      .flat()
      .filter((other) => other !== feature)
      .map((other) => `modules/${other}`);
    overrides.push(
      ...restrict(
        `src/modules/${feature}`,
        ['testing', 'app', ...closed],
        `"${feature}" may not import from this feature.`,
      ),
    );
  }
});
overrides.push(
  ...restrict(
    'src/widgets/paste',
    [...folders.slice(0, folders.indexOf('widgets')), 'widgets/rich_text'],
    'Editors stand above what is pasted into them.',
  ),
);
overrides.push(
  close(
    // Its tests ask as the application does.
    ['server/**', '!server/**/*.test.ts'],
    folders.filter((folder) => folder !== 'models' && folder !== 'base'),
    'The local backend shares only records with the application.',
  ),
);

// It is written anew by each test run.
overrides.push({ includes: ['biome.json'], formatter: { enabled: false } });

const config = {
  $schema: './node_modules/@biomejs/biome/configuration_schema.json',
  vcs: { enabled: true, clientKind: 'git', useIgnoreFile: true },
  files: { includes: ['**', '!assets', '!dist', '!package-lock.json', '!biome.json'] },
  formatter: { indentStyle: 'space', indentWidth: 2, lineWidth: 120 },
  javascript: { formatter: { quoteStyle: 'single' } },
  linter: {
    rules: {
      preset: 'recommended',
      suspicious: {
        // A circle of types alone still ties the files together.
        noImportCycles: { level: 'error', options: { ignoreTypes: false } },
        noConsole: 'off',
      },
      style: { noNonNullAssertion: 'off' },
      complexity: { noStaticOnlyClass: 'off' },
      a11y: { noStaticElementInteractions: 'off', useKeyWithClickEvents: 'off' },
    },
  },
  overrides,
};
writeFileSync(new URL('../biome.json', import.meta.url), `${JSON.stringify(config, null, 2)}\n`);
