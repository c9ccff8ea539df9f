/** Counts the failures of a tab: a page that has been shown in between changes nothing. */
export interface FailureState {
  /** Within this run of failures. */
  reloads: number;
  /** In milliseconds since 1970; 0 for never. */
  lastAt: number;
  onErrorPage: boolean;
}

/** A page has so long to say that it is shown. */
export const READY_TIMEOUT_MS = 30_000;
/** A timer that is later than this was held up by the core itself, or by a sleep of the computer. */
export const STALL_MARGIN_MS = 5000;
/** A failure that comes later than this after the last one begins a new run. */
const RUN_MS = 5 * 60_000;

export const freshFailureState = (): FailureState => ({ reloads: 0, lastAt: 0, onErrorPage: false });

export const firedLate = (armedAt: number, firedAt: number) => firedAt - armedAt > READY_TIMEOUT_MS + STALL_MARGIN_MS;

export function onFailure(state: FailureState, now: number) {
  const reloads = now - state.lastAt > RUN_MS ? 0 : state.reloads;
  const action = state.onErrorPage ? 'dialog' : reloads < 1 ? 'reload' : 'error-page';
  return { action, next: { reloads: 1, lastAt: now, onErrorPage: action !== 'reload' } } as const;
}
