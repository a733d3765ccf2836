import type { ValueMap } from './map_values';

/** Why an answer goes no further. Only "whole" means that nothing is missing. */
export type AnswerEnd = 'whole' | 'tooLong' | 'refused' | 'broken';

/** One event of an answer in the chat-completions form, whatever the service that writes it makes of this form. */
export interface AnswerPiece {
  text: string;
  /** The end that the event names, if it names one. */
  end: AnswerEnd | null;
}

interface Choice {
  delta?: { content?: unknown; refusal?: unknown } | null;
  /** In place of a piece, often with the whole answer. */
  message?: Choice['delta'];
  finish_reason?: unknown;
}

/** Fewer signs may stand twice in an answer: "1010" */
const shortestRepeat = 6;

/** Reads the events of one answer. */
export class AnswerReader {
  #hasDeltas = false;
  #said = '';
  #endsInReturn = false;

  /** Throws where the content is none. */
  readPiece({ choices }: ValueMap): AnswerPiece {
    const choice: Choice | undefined = Array.isArray(choices) ? choices[0] : undefined;
    const { content, refusal } = choice?.delta ?? choice?.message ?? {};
    const end = refusal ? 'refused' : readEnd(choice?.finish_reason);
    let text = textIn(content ?? '');
    if (choice?.delta) this.#hasDeltas ||= text !== '';
    // Some services close with the whole answer, which has arrived by then.
    else if (this.#hasDeltas) text = '';
    if (end && text.length >= shortestRepeat && text === this.#said) text = '';
    this.#said += text;
    return { text: this.#withPlainLines(text), end };
  }

  /** Ends each line with "\n" alone, also where its two signs arrive apart: tables and marks know no other. */
  #withPlainLines(text: string): string {
    if (text === '') return '';
    const rest = this.#endsInReturn ? text.replace(/^\n/, '') : text;
    this.#endsInReturn = text.endsWith('\r');
    return rest.replace(/\r\n?/g, '\n');
  }
}

/** Some services send a list of parts, with what the model thinks among them. */
function textIn(content: unknown): string {
  if (typeof content === 'string') return content;
  if (!Array.isArray(content)) throw new TypeError('"content" is no text');
  const texts = content.map((part) => (/think|reason/.test(part?.type) ? '' : (part?.text ?? part)));
  return texts.filter((text) => typeof text === 'string').join('');
}

const ends: readonly [AnswerEnd, RegExp][] = [
  ['whole', /^(stop|end|eos|complete|finish)/i],
  ['tooLong', /length|max.*tokens/i],
  ['refused', /filter|sensitive|safety|refus|recitation|prohibited|block|risk/i],
];

/** A reason that nobody knows is no good one: such answers ended in the middle of a sentence. */
function readEnd(reason: unknown): AnswerEnd | null {
  if (!reason || reason === 'null') return null;
  return ends.find(([, pattern]) => pattern.test(String(reason)))?.[0] ?? 'broken';
}
