/** Whether the student points with a mouse, and so has a keyboard with a key for new lines of its own. */
export const hasMouse = (): boolean => globalThis.matchMedia?.('(hover: hover) and (pointer: fine)').matches ?? false;
