/** The two ways in which an answer ends badly on the chat page. */
export abstract class LlmException extends Error {}

/** The student stopped the answer. */
export class LlmCancelException extends LlmException {
  static readonly instance = new LlmCancelException();

  private constructor() {
    super('');
  }

  override toString(): string {
    return 'LlmCancelException';
  }
}

export class LlmFailureException extends LlmException {
  override toString(): string {
    return `LlmFailureException: ${this.message}`;
  }
}
