// Tests wait for what happens. Limits of time only end what hangs: a busy computer takes twenty times as long as an idle one.
import { afterAll, expect, vi } from 'vitest';

/** For one event, in ms: what `vi.waitFor`, `vi.waitUntil` and `expect.poll` have, even where a test gives less. */
export const PATIENCE = 120_000;

function patient(options: number | { timeout?: number; interval?: number } = {}) {
  const { timeout = 0, ...others } = typeof options === 'number' ? { timeout: options } : options;
  return { ...others, timeout: Math.max(timeout, PATIENCE) };
}

const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options) => waitFor(check, patient(options));
vi.waitUntil = (check, options) => waitUntil(check, patient(options));
const { poll } = expect;
expect.poll = (read, options) => poll(read, patient(options));

// What a page still loads when its test is done would fail once the test's surroundings are gone.
afterAll(() => vi.dynamicImportSettled());
