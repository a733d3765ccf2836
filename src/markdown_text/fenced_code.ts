/**
 * Fenced code: the rest of the opening line is the language, the code ends at a line of backticks or with the text.
 * Groups: language, code of a closed block, code of an open one.
 */
export const fencedCode = /^ *```+([^`\n]*)\n(?:([\s\S]*?)^[^\S\n]*```+[^\S\n]*$|([\s\S]*))/m;
