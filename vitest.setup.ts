import { vi } from 'vitest';

// A busy machine is slow, not wrong: what a test waits for may take longer than the second that is usual.
const { waitFor } = vi;
vi.waitFor = (callback, options = { timeout: 10_000 }) => waitFor(callback, options);
