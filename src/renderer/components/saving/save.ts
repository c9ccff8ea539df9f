import type { BuildResult } from '../../../core/build/build';
import { nameShown } from '../../../core/forms/formWidget';
import { sameBytes } from '../../../core/pdf/strings';
import { isProtected } from '../../../core/protection/security';
import type { FileVersion } from '../../../core/saving/fileVersion';
import { isOutOfMemory, SaveFailure, writeFailureText } from '../../../core/saving/saveFailure';
import { fileName, withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/describeLoadError';
import { reportError } from '../../startUp';
import { loadDocOptions } from '../../state/docOptions';
import { baseName, type DocumentSnapshot, documentState, documentTitle, pageCounts } from '../../state/document';
import { goToField, refusedAnswers } from '../../state/formFilling';
import { savingDenied } from '../../state/protection';
import { remember } from '../../state/recents';
import { forgetThumbnails } from '../../state/recentThumbnails';
import { noteRemoval, redactionNote } from '../../state/redaction';
import { reopenBuilt } from '../../state/reopenBuilt';
import { reviewState } from '../../state/review';
import { saveNotice, savingUi } from '../../state/saving';
import { setNotice, setStatus } from '../../state/status';
import { finishTyping } from '../../state/typing';
import type { AppWindow } from '../../window/appWindow';
import { CancelledError } from '../../window/runner';
import { askConfirm } from '../kit/prompts';
import { unlockAttachments } from '../protection/unlockAttachments';
import { askAboutConflict } from './askAboutConflict';
import { endingSignatures, signedFiles } from './endingSignatures';
import { leftOut } from './leftOut';

type SaveMode = 'save' | 'saveAs';

interface Target {
  location: string;
  /** All that may be replaced there without a question. */
  expected?: FileVersion | undefined;
}

/** Writes the document to its file, or to one that the user chooses. Answers whether it was written. */
export async function save(app: AppWindow, mode: SaveMode, retryTarget?: Target) {
  let written = false;
  finishTyping(app);
  await app.run(t('enregistrement'), async inner => {
    let target = retryTarget ?? (mode === 'save' ? ownFile(app) : undefined);
    app.set(savingUi, { savingDocument: true });
    try {
      const refusal = reasonToRefuse(app);
      if (refusal) return setStatus(app, refusal);
      target ??= await chooseTarget(app);
      if (!target || !(await agreesToLosses(app)) || !(await unlockAttachments(app))) return;
      while (target && !written) {
        try {
          await write(inner, target);
          written = true;
        } catch (error) {
          target = await settle(app, error);
        }
      }
    } catch (error) {
      if (!(error instanceof CancelledError)) showFailure(app, error, mode, target);
      throw error;
    } finally {
      app.set(savingUi, { savingDocument: false });
    }
  });
  return written;
}

function reasonToRefuse(app: AppWindow) {
  if (app.get(documentState).pages.length === 0) return t('Rien à enregistrer : le document ne contient aucune page.');
  if (app.get(reviewState).forbidsSaving)
    return t('Relecture partagée en mode Sécurisé : seul l’initiateur de la session peut enregistrer le document.');
  if (app.get(savingDenied))
    return t('Enregistrement impossible : l’auteur de ce document interdit les modifications.');
  return null;
}

function ownFile(app: AppWindow): Target | undefined {
  const { location, version: expected } = app.get(documentState).file ?? {};
  return location === undefined ? undefined : { location, expected };
}

/** The dialog adds the extension itself, before it asks whether a file of that name may be replaced. */
async function chooseTarget(app: AppWindow): Promise<Target | undefined> {
  const location = await app.platform.chooseSavePath(`${app.get(baseName)}.pdf`);
  if (location === null) return undefined;
  // A folder that can't be reached is the write's to report.
  const expected = await app.platform.fileVersion(location).catch(() => undefined);
  const own = ownFile(app);
  // Who replaces his own file has agreed to replace what he has read.
  return own?.location === location && expected?.size !== null ? own : { location, expected };
}

/** Some programs give a file new dates and leave its content: nothing for one that this tab has not read as it is. */
async function unchangedFile(app: AppWindow, { location, found }: SaveFailure) {
  const alike = app.doc.sources().filter(({ bytes }) => bytes.length === found?.size);
  const file = alike.length ? await app.platform.readFile(location) : undefined;
  return alike.some(({ bytes }) => file && sameBytes(bytes, file.bytes)) ? file : undefined;
}

/** Where to write instead, when only the file that is there was in the way. Nothing when the user leaves it at that. */
async function settle(app: AppWindow, error: unknown): Promise<Target | undefined> {
  if (!(error instanceof SaveFailure && error.found)) throw error;
  const read = await unchangedFile(app, error).catch(() => undefined);
  if (read) return { location: error.location, expected: read.version };
  const answer = await askAboutConflict(error);
  if (answer === 'saveAs') return chooseTarget(app);
  return answer === 'here' ? { location: error.location, expected: error.found } : undefined;
}

async function agreesToLosses(app: AppWindow) {
  const signed = await endingSignatures(app);
  const { redactedPages } = app.get(pageCounts);
  const agrees = (title: string, message: string) => askConfirm({ title, message, confirm: t('Enregistrer') });
  const ofSignatures = t(
    'Ce document porte {signed} signature(s) numérique(s). En l’enregistrant, elles seront retirées (le fichier modifié ne serait plus celui qui a été signé). Continuer ?',
    { signed },
  );
  const ofZones = t(
    'Caviardage : ce qui se trouve sous les zones marquées ({redactedPages} page(s)) va être supprimé définitivement du fichier, et ce qui a été fait jusque-là ne pourra plus être annulé. Le reste du texte reste sélectionnable ; là où le contenu d’une page ne peut pas être traité sûrement, il devient une image. Continuer ?',
    { redactedPages },
  );
  if (signed && !(await agrees(t('Document signé'), ofSignatures))) return false;
  return !redactedPages || agrees(t('Caviardage'), ofZones);
}

/** The user may go on meanwhile: the file gets the document as it is now, and only that state counts as saved. */
async function write(app: AppWindow, { location, expected }: Target) {
  const { snapshot } = app.get(documentState);
  const { redactedPages } = app.get(pageCounts);
  const { security, certificates } = snapshot.extras;
  const signed = signedFiles(app);
  // Never in the clear instead.
  if (certificates) throw new Error(t('Chiffrement par certificat non disponible ici.'));

  const notice = saveNotice(app);
  const endNotice = notice.begin(location);
  let built: BuildResult;
  let version: FileVersion;
  try {
    const keepLayerState = loadDocOptions().saveLayerState;
    built = await app.doc.build(undefined, { title: stemOf(location), keepLayerState });
    version = await app.platform.saveTo(location, built.bytes, expected);
  } finally {
    endNotice();
  }
  const [refused] = app.get(refusedAnswers);
  if (!refused) notice.saved(location);
  const file = { name: fileName(location), location, version };
  app.doc.markSaved(file, snapshot);
  // The file that is the document's from now on has none: the next save takes nothing away.
  for (const source of signed) source.signatureCount = 0;
  remember(app, file.name, location);
  forgetThumbnails(location);

  const isProtectedNow = isProtected(security);
  const goesOn = (!!redactedPages || isProtectedNow) && (await reopen(app, snapshot, built.bytes));
  if (redactedPages) noteRemoval(app, { needsWholeSave: !goesOn });
  else app.set(redactionNote, { needsWholeSave: false });
  const done =
    leftOut(built, t('Enregistré')) || savedText(location, app.get(documentState).dirty, redactedPages, isProtectedNow);
  if (!refused) return setStatus(app, done);
  const { widget, message } = refused;
  const name = nameShown(widget);
  setNotice(app, t('Enregistré sans la réponse à « {name} », qui reste à corriger : {message}', { name, message }));
  goToField(app, refused);
}

function savedText(location: string, editedMeanwhile: boolean, redactedPages: number, isProtectedNow: boolean) {
  if (editedMeanwhile)
    return t('Enregistré : {location}. Les modifications faites pendant l’enregistrement restent à enregistrer.', {
      location,
    });
  if (redactedPages)
    return t('Enregistré et caviardé ({redactedPages} page(s)) : {location}', { redactedPages, location });
  return isProtectedNow
    ? t('Enregistré et protégé par mot de passe : {location}', { location })
    : t('Enregistré : {location}', { location });
}

const stemOf = (location: string) => withoutPdf(fileName(location));

/** The file is written, whatever happens here. */
const reopen = (app: AppWindow, at: DocumentSnapshot, bytes: Uint8Array) =>
  reopenBuilt(app, at, bytes).catch(error => {
    reportError(t('enregistrement'), error);
    return false;
  });

function showFailure(app: AppWindow, error: unknown, mode: SaveMode, target?: Target) {
  const actions = { document: true, retry: () => save(app, mode, target), saveAs: () => save(app, 'saveAs') };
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
