/** What the editor's own button gives to a marked text, and what is marked elsewhere gets in a document. */
export const highlight = '#fffde7';
