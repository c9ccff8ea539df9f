import { given, message, text } from './member';

/** What the icon near the clock says of the work that one tab does for the whole program. */
export interface AutomationState {
  /** The tasks of the watched folder; absent when that has no icon. */
  watch?: { paused: boolean; waiting: number; running: number; failed: number };
  /** New scans are told. */
  inbox: boolean;
}

export const automationMembers = {
  setAutomationTray: message(given<AutomationState>()),
  /** title, text */
  automationNotify: message(text(), text()),
};
