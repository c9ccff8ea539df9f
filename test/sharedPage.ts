// Test files of pages follow each other in a process: each leaves it as it found it.
import { afterAll, vi } from 'vitest';
import { clearSessionChoices } from '../src/renderer/state/storage/sessionChoices';

afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  localStorage.clear();
  clearSessionChoices();
});
