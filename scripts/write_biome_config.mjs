// Writes biome.json. The import directions are one ordered list here and some thirty rules there.
import { writeFileSync } from 'node:fs';

/** From the top: a folder may import from the folders that stand below it, never from those above. */
const folders = [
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
const features = [
  ['focus', 'countdown', 'tools', 'about'],
  ['account'],
  ['statistics', 'ai_sheets'],
  ['flashcard'],
  ['supplement'],
  ['review'],
  ['note'],
  ['chat', 'study_room'],
];

/** A neighbouring folder is reached by its last name alone. */
const pathsTo = (name) => [`@/${name}/**`, `**/../${name.split('/').at(-1)}/**`];

const restrict = (includes, names, message) => ({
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

const overrides = folders
  .slice(1)
  .filter((folder) => folder !== 'modules')
  .map((folder) =>
    restrict(
      [`src/${folder}/**`],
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
      restrict([`src/modules/${feature}/**`], ['app', ...closed], `"${feature}" may not import from this feature.`),
    );
  }
});
overrides.push(
  restrict(
    ['server/**'],
    folders.filter((folder) => folder !== 'models' && folder !== 'base'),
    'The local backend shares only records with the application.',
  ),
);

const config = {
  $schema: './node_modules/@biomejs/biome/configuration_schema.json',
  vcs: { enabled: true, clientKind: 'git', useIgnoreFile: true },
  files: { includes: ['**', '!assets', '!dist', '!package-lock.json', '!biome.json'] },
  formatter: { indentStyle: 'space', indentWidth: 2, lineWidth: 120 },
  javascript: { formatter: { quoteStyle: 'single' } },
  linter: {
    rules: {
      preset: 'recommended',
      suspicious: { noImportCycles: 'error', noConsole: 'off' },
      style: { noNonNullAssertion: 'off' },
      complexity: { noStaticOnlyClass: 'off' },
      a11y: { noStaticElementInteractions: 'off', useKeyWithClickEvents: 'off' },
    },
  },
  overrides,
};
writeFileSync(new URL('../biome.json', import.meta.url), `${JSON.stringify(config, null, 2)}\n`);
