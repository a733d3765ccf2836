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
        scripts.delete(chunk.fileName);
        const styles = new Set(parts.flatMap(({ viteMetadata }) => [...viteMetadata.importedCss]));
        const link = (rel) => (name) => ({ tag: 'link', attrs: { rel, crossorigin: true, href: `/${name}` } });
        return [...[...scripts].map(link('modulepreload')), ...[...styles].map(link('stylesheet'))].map((tag) => ({
          ...tag,
          injectTo: 'head',
        }));
      },
    },
  };
}
