import type { Off } from '../../../shared/signal';
import type { AppWindow } from '../../window/appWindow';
import { documentState } from '../document/document';
import { changeQuietly } from './afterTyping';
import { formFilling } from './formFilling';

type Controls = Map<string, Set<() => void>>;

/** By the names of their fields. */
const shown = new WeakMap<AppWindow, Controls>();

/** For a control of this field: `show` is called as soon as an answer was changed quietly. */
export function onAnswered(app: AppWindow, name: string, show: () => void): Off {
  const controls: Controls = shown.get(app) ?? new Map();
  shown.set(app, controls);
  const own = controls.get(name) ?? new Set();
  controls.set(name, own.add(show));
  return () => {
    own.delete(show);
    if (!own.size && controls.get(name) === own) controls.delete(name);
  };
}

/**
 * For what the keys of a field make of its answer: at once, it is seen in the controls alone, with the sums that follow.
 * The rest of the window hears of it after typing, unless the answer is refused.
 */
export function answerQuietly(app: AppWindow, name: string, change: () => void) {
  const answers = () => app.get(documentState).extras.formValues;
  const { refused } = app.get(formFilling);
  const before = answers();
  changeQuietly(app, change);
  const now = answers();
  const changed = now === before ? [] : Object.keys(now).filter(key => now[key] !== before[key]);
  for (const key of new Set([name, ...changed])) for (const show of shown.get(app)?.get(key) ?? []) show();
  if (refused !== app.get(formFilling).refused) app.catchUp();
}
