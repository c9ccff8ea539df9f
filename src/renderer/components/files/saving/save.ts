import { isOutOfMemory, SaveFailure, writeFailureText } from '../../../../core/saving/saveFailure';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { reportError } from '../../../startUp';
import { documentState, documentTitle } from '../../../state/document/document';
import { savingDenied } from '../../../state/document/protection';
import { reviewState } from '../../../state/document/review';
import { unchangedSignedFile } from '../../../state/document/unchangedFile';
import { type SaveErrorInfo, savingUi } from '../../../state/files/saving';
import { setStatus, status } from '../../../state/frame/status';
import { finishForSave } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { CancelledError, cancelledText, holdAsSave } from '../../../window/runner';
import { unlockAttachments } from '../passwords/unlockAttachments';
import { chooseTarget, ownFile, type Target, writeTo } from './target';

type SaveMode = 'save' | 'saveAs';

interface SaveChoices {
  /** Chosen already. */
  target?: Target | undefined;
  /** The document closes next: nothing is offered. */
  closes?: boolean;
  /** Saves a revision, with the label that the user gives it. */
  revision?: string | undefined;
}

/**
 * Writes the document to its file, or to one that the user chooses. Answers whether it was written. All its steps, to the
 * last byte, heed the signal of this one action: only a save that the user sees under way can be cancelled.
 */
export async function save(app: AppWindow, mode: SaveMode, { target: chosen, closes, revision }: SaveChoices = {}) {
  let written = false;
  const typed = finishForSave(app);
  const write = async (inner: ActionWindow) => {
    holdAsSave(inner);
    if (typed) await typed;
    let target = chosen ?? (mode === 'save' ? ownFile(app) : undefined);
    app.set(savingUi, { savingDocument: true });
    try {
      const refusal = reasonToRefuse(app);
      if (refusal) return setStatus(app, refusal);
      target ??= await chooseTarget(app);
      if (!target) return;
      const { writeWhole, keepsVersions, noteSaved, reopen } = await import('./writeWhole');
      if (target.location === ownFile(app)?.location && (revision ?? (await keepsVersions(app, target))) !== false) {
        const { addRevision } = await import('./addRevision');
        const added = await addRevision(inner, target, { label: revision, writeWhole, noteSaved, reopen });
        if (added !== undefined) {
          written = added;
          return;
        }
      }
      const { agreedPlace } = await import('./agreedPlace');
      target = await agreedPlace(app, target);
      if (!target) return;
      if (!unchangedSignedFile(app) && !(await unlockAttachments(app))) return;
      written = await writeTo(app, target, at => {
        target = at;
        return writeWhole(inner, at);
      });
    } catch (error) {
      if (!(error instanceof CancelledError))
        showFailure(app, error, target, {
          document: true,
          retry: () => save(app, mode, { target, revision }),
          saveAs: () => save(app, 'saveAs'),
        });
      throw error;
    } finally {
      app.set(savingUi, { savingDocument: false });
    }
  };
  await app.run(t('enregistrement'), write, { isQuick: true });
  if (!written) tellNotSaved(app);
  else if (!closes) void offerCleaning(app);
  return written;
}

/** Who has left a question, maybe by a key that he meant for something else, must not believe that it was done. */
export function tellNotSaved(app: AppWindow) {
  if (!app.get(status).message) setStatus(app, cancelledText(t('enregistrement')));
}

const offerCleaning = async (app: AppWindow) => (await import('./offerCleaning')).offerCleaning(app);

/** Why the document may not be written at all. */
export function reasonToRefuse(app: AppWindow) {
  if (app.get(documentState).pages.length === 0) return t('Rien à enregistrer : le document ne contient aucune page.');
  if (app.get(reviewState).forbidsSaving)
    return t('Relecture partagée en mode Sécurisé : seul l’initiateur de la session peut enregistrer le document.');
  if (app.get(savingDenied))
    return t('Enregistrement impossible : l’auteur de ce document interdit les modifications.');
  return null;
}

/** `actions` says what the user may do about it. */
export function showFailure(
  app: AppWindow,
  error: unknown,
  target: Target | undefined,
  actions: Pick<SaveErrorInfo, 'document' | 'retry' | 'saveAs'>,
) {
  if (error instanceof SaveFailure) {
    const { message, location, backup } = error;
    return app.set(savingUi, { error: { message, location, backup, ...actions } });
  }
  const message = isOutOfMemory(error)
    ? writeFailureText({ cause: 'memory', path: target?.location ?? app.get(documentTitle) })
    : t('Le document n’a pas pu être préparé pour l’enregistrement : {x}', { x: describeLoadError(error) });
  const pages = `${app.get(documentState).pages.length} page(s)`;
  reportError(t('enregistrement'), error, [target?.location, pages].filter(Boolean).join('\n'));
  app.set(savingUi, { error: { message, location: target?.location, ...actions } });
}
