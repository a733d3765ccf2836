/** What a tool writes: its signs around the selected words or, when nothing is selected, around a sample. */
export interface MarkdownSnippet {
  readonly before: string;
  readonly sample?: string;
  readonly after?: string;
  /** Stands in lines of its own, behind what is selected. */
  readonly isApart?: boolean;
}

export const snippets = {
  标题: { before: '# ' },
  粗体: { before: '**', sample: '粗体文本', after: '**' },
  斜体: { before: '*', sample: '斜体文本', after: '*' },
  无序列表: { before: '- ', sample: '列表项', after: '\n' },
  有序列表: { before: '1. ', sample: '列表项', after: '\n' },
  代码: { before: '`', sample: '代码', after: '`' },
  链接: { before: '[', sample: '链接文本', after: '](https://example.com)' },
  图片: { before: '![', sample: '图片描述', after: '](https://example.com/image.jpg)' },
  表格: { before: '| 列1 | 列2 |\n| --- | --- |\n| 内容1 | 内容2 |\n', isApart: true },
  引用: { before: '> ', sample: '引用文本', after: '\n' },
  分隔线: { before: '\n---\n', isApart: true },
} as const satisfies Record<string, MarkdownSnippet>;

/** What takes the place of the selection. No format reaches over a line's end or holds with blanks at its ends. */
export function writeSnippet({ before, sample = '', after = '', isApart }: MarkdownSnippet, selected: string): string {
  if (isApart || selected.trim() === '') return selected + before + sample + after;
  return selected.replace(/\S(?:.*\S)?/g, (words) => before + words + after.trimEnd());
}
