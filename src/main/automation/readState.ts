/*
 * Makes a well-formed state of whatever a page sent, replacing what has the wrong type instead of
 * throwing.
 */
import type { AutomationState } from '../../bridge/automation';
import { compact } from '../../shared/compact';
import { isRecord } from '../../shared/json';

/** From what a page has sent. */
export function readState(sent: unknown): AutomationState {
  const { watch, inbox } = isRecord(sent) ? sent : {};
  return compact<AutomationState>({
    watch: isRecord(watch)
      ? {
          paused: watch.paused === true,
          waiting: count(watch.waiting),
          running: count(watch.running),
          failed: count(watch.failed),
        }
      : undefined,
    inbox: inbox === true,
  });
}

/**
 * Text, negative numbers and NaN give 0, as NaN > 0 is false; 2.6 becomes 3.
 */
const count = (value: unknown) => (typeof value === 'number' && value > 0 ? Math.round(value) : 0);
