/** What a copied document calls its embeds, each of which keeps its value in `data-value`. */
export const embedClasses = {
  latex: 'ql-latex',
  'latex-inline': 'ql-latex-inline',
  divider: 'ql-divider',
  unknown: 'ql-unknown',
} as const;
