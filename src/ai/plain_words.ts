import { formulaToText } from '@/markdown_text/formula_text';
import { markdownToPlainText } from '@/markdown_text/markdown_plain_text';

/** A command with its arguments, where the model left out the signs around the formula. */
const bareCommand = /\\[A-Za-z]+(?:\{[^{}]*\})*/g;

/** What the model wrote for a place that draws no Markdown, such as a title or a button, as a student reads it. */
export const plainWords = (text: string): string =>
  markdownToPlainText(text)
    .replace(bareCommand, (tex) => formulaToText(tex) || tex)
    .trim();
