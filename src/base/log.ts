/** Gets the whole line, and apart from it the error that the line tells of. */
type Print = (line: string, error?: unknown) => void;

const toConsole: Print = (line) => console.debug(line);
let print = toConsole;

/** Every log line of the application goes through here. Never pass a token, a phone number or a code. */
export function log(message: string, error?: unknown): void {
  print(error === undefined ? message : `${message}${describeError(error)}`, error);
}

export function describeError(error: unknown): string {
  return error instanceof Error ? `${error.name}: ${error.message}` : String(error);
}

/** What a thrown value says, for texts that a student reads. */
export function reasonOf(error: unknown): string {
  if (isStorageFull(error)) return '手机存储空间不足';
  const reason = error instanceof Error ? error.message : String(error);
  // What the browser and SQLite say is for the log, not for a student.
  if (/\p{Script=Han}/u.test(reason)) return reason;
  return isFileMissing(error) ? '这部分内容没有加载成功，请稍后重试' : '应用遇到意外问题';
}

/** The browser, SQLite and Android each have words of their own for it. */
export function isStorageFull(error: unknown): boolean {
  return /QuotaExceededError|database or disk is full|ENOSPC/.test(describeError(error));
}

/**
 * A part of the application that is loaded on demand did not come: for lack of a network, or because the server has a newer
 * version by now.
 */
export function isFileMissing(error: unknown): boolean {
  // The last are SQLite's, whose WebAssembly did not come, or came as the page of a network that wants a login.
  const words =
    /dynamically imported module|Importing a \w+ script failed|preload CSS|Aborted\((?:Network|Compile|Type)Error/;
  return words.test(describeError(error)) || (error instanceof Error && isFileMissing(error.cause));
}

/** What the `error` event of a worker means. It has no words when the worker's script did not come. */
export const workerFailure = ({ message }: ErrorEvent): Error =>
  new Error(message || 'Importing a worker script failed');

/** Sends log lines elsewhere, or nowhere, until the returned function is called. */
export function replacePrint(replacement: Print): () => void {
  const previous = print;
  print = replacement;
  return () => {
    print = previous;
  };
}
