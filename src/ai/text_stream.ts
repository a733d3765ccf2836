/** A ready text in the form of a model answer. */
export async function* textStream(text: string): AsyncGenerator<string> {
  yield text;
}
