import { compact } from '../shared/compact';
import { isRecord } from '../shared/json';
import { type Argument, flag, message, text } from './member';

/** What the icon near the clock says of the work that one tab does for the whole program. */
export interface AutomationState {
  /** The tasks of the watched folder; absent when that has no icon. */
  watch?: { paused: boolean; waiting: number; running: number; failed: number };
  /** New scans are told. */
  inbox: boolean;
}

const count = (value: unknown) => (typeof value === 'number' && value > 0 ? Math.round(value) : 0);

const automationState: Argument<AutomationState> = value => {
  const { watch, inbox }: Partial<Record<keyof AutomationState, unknown>> = Object(value);
  return compact<AutomationState>({
    watch: isRecord(watch)
      ? {
          paused: flag(watch.paused),
          ...{ waiting: count(watch.waiting), running: count(watch.running), failed: count(watch.failed) },
        }
      : undefined,
    inbox: flag(inbox),
  });
};

export const automationMembers = {
  setAutomationTray: message(automationState),
  /** title, text */
  automationNotify: message(text(1000), text(1000)),
};
