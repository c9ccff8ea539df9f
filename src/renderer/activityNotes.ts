import type { PageEvent } from '../bridge/journal';
import { formatSeconds } from '../shared/quantities';
import { inFrench } from './i18n';
import { tellCore } from './tellCore';

/** How an action ended. */
export type Outcome = { ok: unknown } | { cancelled: unknown } | { error: string };

// The core keeps what the page is doing, for the case that it no longer answers.
export const noteActionStart = (label: string) => tellCore(desktop => desktop.noteActivity('start', inFrench(label)));
/** A stage of the action under way. */
export const noteStep = (text: string) => tellCore(desktop => desktop.noteActivity('step', inFrench(text)));
export const noteActionEnd = (label: string) => tellCore(desktop => desktop.noteActivity('end', inFrench(label)));

/** An ordinary line of the journal. It never holds anything of a document's content. */
export const noteEvent = (category: string, message: string) =>
  tellCore(desktop => desktop.logEvent({ level: 'INFO', category, message }));

/** The end of an action, with its line in the journal. The journal is French in every language of the interface. */
export function noteAction(label: string, elapsedMs: number, outcome: Outcome) {
  noteActionEnd(label);
  tellCore(desktop =>
    desktop.logEvent({ category: 'interface', ...actionLine(inFrench(label), formatSeconds(elapsedMs), outcome) }),
  );
}

function actionLine(label: string, elapsed: string, outcome: Outcome): Pick<PageEvent, 'level' | 'message'> {
  if ('ok' in outcome) return { level: 'INFO', message: `${label} : terminé en ${elapsed}` };
  if ('cancelled' in outcome) return { level: 'INFO', message: `${label} : annulé après ${elapsed}` };
  return { level: 'AVERT', message: `${label} : échec après ${elapsed} : ${inFrench(outcome.error)}` };
}
