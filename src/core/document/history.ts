/** States are told apart by their identity alone. */
export interface History<State> {
  /** Oldest first. */
  past: readonly State[];
  present: State;
  /** Next first. */
  future: readonly State[];
}

const MAX_STEPS = 200;

export const createHistory = <State>(present: State): History<State> => ({ past: [], present, future: [] });

export const push = <State>(history: History<State>, state: State): History<State> =>
  state === history.present
    ? history
    : { past: [...history.past, history.present].slice(-MAX_STEPS), present: state, future: [] };

/** As though the state had been there and undone: only redo brings it, before what was undone earlier. */
export const pushUndone = <State>(history: History<State>, state: State): History<State> =>
  state === history.present ? history : { ...history, future: [state, ...history.future] };

export const canUndo = (history: History<unknown>) => history.past.length > 0;
export const canRedo = (history: History<unknown>) => history.future.length > 0;

export function undo<State>(history: History<State>): History<State> {
  const { past, present, future } = history;
  return canUndo(history)
    ? { past: past.slice(0, -1), present: past.at(-1) as State, future: [present, ...future] }
    : history;
}

export function redo<State>(history: History<State>): History<State> {
  const { past, present, future } = history;
  return canRedo(history)
    ? { past: [...past, present], present: future[0] as State, future: future.slice(1) }
    : history;
}
