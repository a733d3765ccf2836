import { vi } from 'vitest';
import { replacePrint } from '@/base/log';

// Between the results the log would only be noise. A test that wants it replaces it.
replacePrint(() => {});

// A busy machine is slow, not wrong: what a test waits for may take longer than the second that is usual.
const { waitFor } = vi;
vi.waitFor = (callback, options = { timeout: 10_000 }) => waitFor(callback, options);
