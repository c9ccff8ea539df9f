// What is asked about information that nobody sees, before the document leaves.
import type { Uncleaned } from '../../bridge/tabs';
import type { AppWindow } from '../window/appWindow';
import { defineSlice, derive } from '../window/slices';
import { documentState } from './document/document';
import { savingDenied } from './document/protection';
import { loadDocOptions } from './files/docOptions';
import { pageDialogs } from './pages/pageDialogs';
import { redactionNote } from './redaction/redaction';
import { redactionTraces } from './redaction/redactionTraces';

export type Occasion = 'saved' | 'mail';

/** What was last cleaned of the open document. */
export interface CleanedCopy {
  name: string;
  location: string;
  /** Both of `documentState`. */
  edition: number;
  revision: object;
  /** What was under marked zones: the document still has it. */
  removedTexts: readonly string[];
}

export const cleanedCopy = defineSlice({ last: null as CleanedCopy | null });

export const cleaningUi = defineSlice({
  /** For any document, if the user has chosen so. */
  question: null as Occasion | null,
  /** For one that was redacted. */
  offer: null as Occasion | null,
  /** Before a mail, the user chooses between this copy and the open document. */
  copy: null as CleanedCopy | null,
  /** What is to go is being chosen, for a copy that may leave by mail then. */
  choosing: null as { sends: boolean; wasAsked: boolean } | null,
});

/** The document was redacted, and nobody has told the user yet what may still tell of that. */
export const owesOffer = derive(
  ({ get }) => [get(redactionNote)],
  ({ redactedUncleaned, isTold }) => redactedUncleaned && !isTold,
);

/** Whether he is to be told before it closes. */
export const owedAtClosing = derive(
  ({ get }) => [get(owesOffer), get(redactionNote)],
  (owes, { isOnlyHere }): Uncleaned => (owes ? (isOnlyHere ? 'unsaved' : 'saved') : null),
);

export function offerAfterRedaction(app: AppWindow, occasion: Occasion) {
  app.set(redactionNote, { isTold: true });
  app.set(cleaningUi, { offer: occasion });
}

/** Answers whether it does: the mail waits for the answer. */
export function asksBeforeMail(app: AppWindow) {
  // Where redacted words are left, the question about these follows, and one is enough.
  const { areLeft } = app.get(redactionTraces);
  const mayBeCleaned = !app.get(savingDenied) && !areLeft;
  const { last } = app.get(cleanedCopy);
  if (app.get(redactionNote).redactedUncleaned && !areLeft) offerAfterRedaction(app, 'mail');
  else if (last?.edition === app.get(documentState).edition) app.set(cleaningUi, { copy: last });
  else if (mayBeCleaned && loadDocOptions().proposeClean === 'mail') app.set(cleaningUi, { question: 'mail' });
  else return false;
  return true;
}

export const openSendMail = (app: AppWindow) => app.set(pageDialogs, { open: 'sendMail' });
