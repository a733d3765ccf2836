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
  /** In place of pieces, the whole answer. */
  message?: Choice['delta'];
  finish_reason?: unknown;
}

/** Throws where the content is none. */
export function readAnswerPiece({ choices }: ValueMap): AnswerPiece {
  const choice: Choice | undefined = Array.isArray(choices) ? choices[0] : undefined;
  const { content, refusal } = choice?.delta ?? choice?.message ?? {};
  return { text: textIn(content ?? ''), end: refusal ? 'refused' : readEnd(choice?.finish_reason) };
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
