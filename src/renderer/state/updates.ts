import { useSyncExternalStore } from 'react';
import type { UpdateCheck } from '../../bridge/updates';
import { Signal } from '../../shared/signal';
import type { Platform } from '../platform/platform';

type UpdateState =
  | { step: 'closed' }
  | { step: 'available'; check: UpdateCheck }
  /** In bytes; `total` is 0 while it is unknown. */
  | { step: 'downloading'; check: UpdateCheck; received: number; total: number }
  /** The core was asked to close the program and to install the version. */
  | { step: 'restarting'; check: UpdateCheck; version: string }
  | { step: 'error'; check: UpdateCheck; message: string };

let state: UpdateState = { step: 'closed' };
let isCancelled = false;
const changed = new Signal();
function set(next: UpdateState) {
  state = next;
  changed.emit();
}

async function restart({ updates }: Platform, check: UpdateCheck, version: string) {
  set({ step: 'restarting', check, version });
  await updates?.restart();
}

/** Runs one step after the other, of which each may fail with a sentence for the user. */
const attempt = (check: UpdateCheck, action: () => Promise<void>) =>
  action().catch(({ message }: Error) => set(isCancelled ? { step: 'closed' } : { step: 'error', check, message }));

/** The update that this page offers and installs. */
export const updater = {
  /** An offer never takes the place of what is shown. */
  offer(check: UpdateCheck) {
    if (state.step === 'closed') set({ step: 'available', check });
  },
  close() {
    if (state.step !== 'downloading') set({ step: 'closed' });
  },
  cancel({ updates }: Platform) {
    isCancelled = true;
    updates?.cancel();
  },
  async install(platform: Platform, check: UpdateCheck) {
    const { updates } = platform;
    if (!updates || state.step === 'downloading') return;
    isCancelled = false;
    set({ step: 'downloading', check, received: 0, total: 0 });
    await attempt(check, async () => {
      const { version } = await updates.download((received, total) => {
        if (state.step === 'downloading') set({ ...state, received, total });
      });
      // The last byte may have come before the core heard of it.
      if (isCancelled) set({ step: 'closed' });
      else await restart(platform, check, version);
    });
  },
  /** Once more, after a window has stayed open. */
  async restart(platform: Platform) {
    if (state.step !== 'restarting') return;
    const { check, version } = state;
    await attempt(check, () => restart(platform, check, version));
  },
};

export const useUpdater = () => useSyncExternalStore(changed.on, () => state);
