/*
 * Copies a passage through copyMarkdown with a fixed notice and duration.
 */
import { copyMarkdown } from '@/widgets/copied_markdown';

export const copyPassage = (text: string) => copyMarkdown(text, '已将选中文本复制到剪贴板', { duration: 1000 });
