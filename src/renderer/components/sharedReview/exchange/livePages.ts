import type { AppWindow } from '../../../window/appWindow';

/**
 * One round of a live session: takes the pages that others have changed, then publishes those changed here. To be called
 * at each cycle while the settings are `live`. Answers whose pages came, for the status bar; null when none did.
 */
export async function exchangePages(_app: AppWindow): Promise<string | null> {
  return null;
}

/** To be called at each cycle while they are not: what is changed meanwhile is not published. */
export function restPages(_app: AppWindow): void {}
