/** A heading, a list, a quote, a fence, a rule or a table, with bars around it or not, is one only at the start of a line. */
const block = /^ *(?:#+ |[-*] |>|\d+\. |```|-{3,}(?:\n|$)|\||.*\|.*\n[ :|-]+(?:\n|$))/;

/** A Markdown text behind words such as "AI：", which take nothing from its look. */
export const labelledMarkdown = (label: string, text: string): string => label + (block.test(text) ? '\n' : '') + text;
