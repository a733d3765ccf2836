/*
 * Stands in for the model client by streaming prepared events. Both request methods share one
 * generator, which notes the request in `asked` and then plays the next of the `answers`, a list
 * or a function that gets the abort signal.
 */
import type { ModelMessage } from '@/core/network/api_client';
import type { ValueMap } from '@/models/map_values';

type Answer = readonly ValueMap[] | ((signal?: AbortSignal) => AsyncIterable<ValueMap>);

/** The model requests of the backend client, for tests: prescribed answers in turn, the last one for good. */
export class TestModel {
  readonly asked: { road: 'text' | 'image'; messages: readonly ModelMessage[] }[] = [];
  answers: Answer[] = [];

  textGenerationStream = (messages: readonly ModelMessage[], signal?: AbortSignal) =>
    this.#answer('text', messages, signal);

  multimodalGenerationStream = (messages: readonly ModelMessage[], _extra?: ValueMap, signal?: AbortSignal) =>
    this.#answer('image', messages, signal);

  async *#answer(road: 'text' | 'image', messages: readonly ModelMessage[], signal?: AbortSignal) {
    // Runs only when the stream is first read, so a request whose stream nobody reads is not
    // noted.
    this.asked.push({ road, messages });
    // With answers A and B, the requests get A, B, B and so on; with none, the stream ends without
    // an event.
    const answer = (this.answers.length > 1 ? this.answers.shift() : this.answers[0]) ?? [];
    yield* typeof answer === 'function' ? answer(signal) : answer;
  }
}

export const textEvent = (content: unknown, finish_reason: string | null = null): ValueMap => ({
  choices: [{ delta: { content }, finish_reason }],
});

export async function collect(stream: AsyncIterable<string>): Promise<string[]> {
  const chunks: string[] = [];
  for await (const chunk of stream) chunks.push(chunk);
  return chunks;
}
