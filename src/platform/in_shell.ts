/** Whether the application runs in the shell of an Android phone. */
export const isInShell = () => 'androidBridge' in globalThis;
