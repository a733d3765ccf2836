/** Has the browser load at once what the first script asks for only when it runs. */
export function earlyParts() {
  return {
    name: 'early-parts',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle, chunk }) {
        const parts = chunk.dynamicImports.map((name) => bundle[name]);
        const scripts = new Set(parts.flatMap(({ fileName, imports }) => [fileName, ...imports]));
        for (const name of [chunk.fileName, ...chunk.imports]) scripts.delete(name);
        const styles = new Set(parts.flatMap(({ viteMetadata }) => [...viteMetadata.importedCss]));
        const link = (attrs) => (name) => ({
          tag: 'link',
          attrs: { ...attrs, crossorigin: true, href: `/${name}` },
          injectTo: 'head',
        });
        return [
          ...[...scripts].map(link({ rel: 'modulepreload' })),
          // As style sheets they would hold up what the page itself shows, and nobody would hear when one doesn't come.
          ...[...styles].map(link({ rel: 'preload', as: 'style' })),
        ];
      },
    },
  };
}
