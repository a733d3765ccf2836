/** Clear of the page's bar and of the input bar at its end. */
export const ballLimits = 'calc(76px + env(safe-area-inset-top)) 20px calc(120px + env(safe-area-inset-bottom))';

export const aboveInputBar = { x: 1, y: 0.86 };
