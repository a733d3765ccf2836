/** Lists the built scripts and styles, so that the application can fetch them before they are needed. */
export function partList() {
  return {
    name: 'part-list',
    apply: 'build',
    enforce: 'post',
    generateBundle(_options, bundle) {
      const parts = Object.keys(bundle).filter((name) => /\.(?:js|css)$/.test(name));
      this.emitFile({ type: 'asset', fileName: 'parts.json', source: JSON.stringify(parts) });
    },
  };
}
