import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { provided } from '../../window/feature';
import { derive, type Readable } from '../../window/slices';
import { type DocumentSnapshot, documentState } from '../document/document';
import { setStatus } from '../frame/status';

/** One kind of text that the user types and the document gets later. A feature brings it. */
export interface Typing {
  /** Makes the pages what they would be if the typing ended now: the same ones when that is nothing new. */
  pages?: Readable<(pages: Pages) => Pages>;
  /**
   * Makes the settings what they would be then. Only a copy of the document asks for it, since much may follow from an
   * answer.
   */
  extras?: Readable<(extras: DocumentExtras) => DocumentExtras>;
  /** Whether something would be lost that the pages don't tell of. */
  isUnsaved?: Readable<boolean>;
  /** What was typed joins the document, as one step. */
  finish?(app: AppWindow): void;
  /** Without what was typed. */
  drop?(app: AppWindow): void;
  /** In place of `finish` where the document is about to be written: the user goes on typing. */
  send?(app: AppWindow): void | Promise<void>;
}

/** With what has been typed so far. */
const writtenPages = derive(
  ({ get }) => [get(documentState).pages, ...get(provided).typing.map(({ pages }) => pages && get(pages))] as const,
  (pages, ...changes): Pages => changes.reduce((before, change) => change?.(before) ?? before, pages),
);

/** The document as it would be if the typing ended now: a copy of it holds what is being typed. */
export const writtenDocument = derive(
  ({ get }) =>
    [
      get(documentState).snapshot,
      get(writtenPages),
      ...get(provided).typing.map(({ extras }) => extras && get(extras)),
    ] as const,
  (snapshot, pages, ...changes): DocumentSnapshot => {
    const extras = changes.reduce((before, change) => change?.(before) ?? before, snapshot.extras);
    return pages === snapshot.pages && extras === snapshot.extras ? snapshot : { ...snapshot, pages, extras };
  },
);

/** Another object after each change, the typing included. */
export const writtenRevision = derive(
  ({ get }) => [get(documentState), get(writtenDocument)],
  ({ snapshot, revision }, written): object => (written === snapshot ? revision : written),
);

/** Whether something is lost when the document is closed now. */
export const hasUnsaved = derive(
  ({ get }) => [
    get(documentState).dirty || get(documentState).pages !== get(writtenPages),
    ...get(provided).typing.map(({ isUnsaved }) => !!isUnsaved && get(isUnsaved)),
  ],
  (...unsaved) => unsaved.includes(true),
);

/** Without what was typed. */
export function dropTyping(app: AppWindow) {
  for (const { drop } of app.get(provided).typing) drop?.(app);
}

/** The user gives up what he has typed. The key for this is easily hit by mistake: redo brings the text back. */
export function giveUpTyping(app: AppWindow) {
  const written = app.get(writtenPages);
  dropTyping(app);
  if (written === app.get(writtenPages)) return;
  app.doc.giveUp(written);
  setStatus(app, t('Texte abandonné. « Rétablir » le ramène.'));
}

/** What was typed joins the document, as one step. Whoever does something with the document comes after that. */
export function finishTyping(app: AppWindow) {
  for (const { finish } of app.get(provided).typing) finish?.(app);
}

/**
 * For a document that is about to be written: it also gets what the user may go on writing. There is nothing to wait for,
 * unless that takes long. Where it fails, the document lacks something, and must not be written.
 */
export function finishForSave(app: AppWindow): undefined | Promise<unknown> {
  const coming = app.get(provided).typing.flatMap(({ finish, send = finish }) => send?.(app) ?? []);
  return coming.length ? Promise.all(coming) : undefined;
}

/** Ends typing for an action that begins without the user being there. Answers whether the document has it all. */
export async function finishBefore(app: AppWindow, label: string): Promise<boolean> {
  const coming = finishForSave(app);
  return !coming || app.run(label, () => coming);
}
