import type { BuildResult } from '../../../../core/build/build';
import { nameShown } from '../../../../core/forms/formWidget';
import { latin1 } from '../../../../core/pdf/strings';
import { isProtected } from '../../../../core/protection/security';
import { holdsNamedVersion } from '../../../../core/revisions/holdsNamedVersion';
import type { FileVersion } from '../../../../core/saving/fileVersion';
import { isOutOfMemory, SaveFailure, writeFailureText } from '../../../../core/saving/saveFailure';
import { fileName, withoutPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { DocumentSource } from '../../../pdf/opening/source';
import { reportError } from '../../../startUp';
import {
  baseName,
  type DocumentSnapshot,
  documentState,
  documentTitle,
  pageCounts,
} from '../../../state/document/document';
import { savingDenied } from '../../../state/document/protection';
import { reopenBuilt } from '../../../state/document/reopenBuilt';
import { reviewState } from '../../../state/document/review';
import { unchangedArchive, unchangedSignedFile } from '../../../state/document/unchangedFile';
import { loadDocOptions } from '../../../state/files/docOptions';
import { remember } from '../../../state/files/recents';
import { forgetThumbnails } from '../../../state/files/recentThumbnails';
import { type SaveErrorInfo, saveNotice, savingUi } from '../../../state/files/saving';
import { goToField, type RefusedAnswer, refusedAnswers } from '../../../state/forms/formFilling';
import { setNotice, setStatus, status } from '../../../state/frame/status';
import { embeddedThumbnails } from '../../../state/pages/embeddedThumbnails';
import { endsOriginal, noteRemoval, noteWritten, redactionNote } from '../../../state/redaction/redaction';
import { followTraces } from '../../../state/redaction/redactionTraces';
import { finishForSave } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { CancelledError, cancelledText } from '../../../window/runner';
import { askConfirm } from '../../kit/dialogs/prompts';
import { unlockAttachments } from '../passwords/unlockAttachments';
import { aboutEndingSignatures, agreesToEnd } from './agreesToEnd';
import { beginWriting, buildToSave } from './buildToSave';
import { endingSignatures, signedFiles } from './endingSignatures';
import { aboutShownAgain, withHiddenLayers } from './hiddenLayers';
import { followsLayers, noteFollowing } from './layerState';
import { leftOut, nextSentence } from './leftOut';
import { askForPlace, chooseTarget, ownFile, type Target, writeTo } from './target';

type SaveMode = 'save' | 'saveAs';

interface WrittenFile {
  location: string;
  version: FileVersion;
}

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
    if (typed) await typed;
    let target = chosen ?? (mode === 'save' ? ownFile(app) : undefined);
    app.set(savingUi, { savingDocument: true });
    try {
      const refusal = reasonToRefuse(app);
      if (refusal) return setStatus(app, refusal);
      target ??= await chooseTarget(app);
      if (!target) return;
      if (target.location === ownFile(app)?.location && (revision ?? (await keepsVersions(app, target))) !== false) {
        const { addRevision } = await import('./addRevision');
        const added = await addRevision(inner, target, { label: revision, writeWhole, noteSaved, reopen });
        if (added !== undefined) {
          written = added;
          return;
        }
      }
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

/** Files as they were written here: they hold the present document alone. */
const writtenWhole = new WeakSet<FileVersion>();

/** Whoever has named a version finds it again, also after an ordinary save. Few files have to be read for it. */
async function keepsVersions({ doc, platform }: AppWindow, { location, expected }: Target) {
  if (loadDocOptions().keepRevisions) return true;
  const known = expected && !(await platform.hasChanged(location, expected)) ? expected : undefined;
  if (known && writtenWhole.has(known)) return false;
  const opened = known && doc.sources().find(({ bytes }) => platform.isStoredAs(bytes, known));
  const stored = opened ?? (await platform.readFile(location).catch(() => undefined));
  return !!stored && holdsNamedVersion(stored.bytes);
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

/** Asks about what the document written anew will no longer have. */
export const agreesToLosses = async (app: AppWindow) => (await agreesToEndSignatures(app)) && agreesToZones(app);

async function agreesToEndSignatures(app: AppWindow) {
  const { own, taken } = await endingSignatures(app);
  const signed = own + taken;
  const mayStay = own && !taken && ownFile(app) && !(await import('./addRevision')).reasonForWhole(app);
  const message = mayStay
    ? t(
        'Ce document porte {signed} {signed|signature numérique|signatures numériques}. En l’enregistrant, {signed|elle sera retirée|elles seront retirées} (le fichier modifié ne serait plus celui qui a été signé). Pour {signed|la|les} garder, annulez, puis choisissez Traitement avancé › Enregistrer une révision. Continuer ?',
        { signed },
      )
    : aboutEndingSignatures(signed);
  return !signed || agreesToEnd(message);
}

async function agreesToZones(app: AppWindow) {
  const { redactedPages } = app.get(pageCounts);
  const message = aboutMarked(redactedPages);
  return !redactedPages || askConfirm({ title: t('Caviardage'), message, confirm: t('Enregistrer') });
}

const aboutMarked = (redactedPages: number) =>
  t(
    'Ce qui se trouve sous les zones marquées ({redactedPages} {redactedPages|page|pages}) va être supprimé définitivement du fichier, et ce qui a été fait jusque-là ne pourra plus être annulé. Le reste du texte reste sélectionnable ; là où le contenu d’une page ne peut pas être traité sûrement, il devient une image.',
    { redactedPages },
  );

/** Where the user has the document written once he knows what it will no longer have: maybe beside its original. */
async function agreedPlace(app: AppWindow, target: Target): Promise<Target | undefined> {
  if (!(await agreesToEndSignatures(app))) return undefined;
  if (target.location !== ownFile(app)?.location || !app.get(endsOriginal))
    return (await agreesToZones(app)) ? target : undefined;
  const { redactedPages } = app.get(pageCounts);
  const { askAboutOriginal } = await import('./askAboutOriginal');
  const ask = () => askAboutOriginal(fileName(target.location), redactedPages ? aboutMarked(redactedPages) : '');
  return askForPlace(ask, target, () => chooseTarget(app, t('{x} (caviardé).pdf', { x: app.get(baseName) })));
}

/** The user may go on meanwhile: the file gets the document as it is now, and only that state counts as saved. */
async function writeWhole(app: ActionWindow, target: Target) {
  beginWriting(app);
  const { location, expected } = target;
  const isNewFile = location !== ownFile(app)?.location;
  const signedFile = unchangedSignedFile(app);
  if (signedFile) return writeAgain(app, target, signedFile.bytes, isNewFile ? await aboutShownAgain(signedFile) : '');
  const keepLayerState = followsLayers(target, isNewFile);
  const archive = await unchangedArchive(app, keepLayerState);
  if (archive) return writeAgain(app, target, await withoutVersions(app, archive));
  const { snapshot, file, dirty } = app.get(documentState);
  const { redactedPages } = app.get(pageCounts);
  const { security, certificates, thumbnails } = snapshot.extras;
  const signed = signedFiles(app);

  const notice = saveNotice(app);
  const endNotice = notice.begin(location);
  let built: BuildResult;
  let version: FileVersion;
  try {
    built = await buildToSave(app, {
      title: stemOf(location),
      keepLayerState,
      ...(isNewForWeb(app) && { isForWeb: true }),
      ...(thumbnails && { thumbnails }),
    });
    version = await app.platform.saveTo(location, built.bytes, expected, app.signal);
    writtenWhole.add(version);
    if (keepLayerState) noteFollowing(version);
    noteWritten(app, { location, version }, redactedPages);
  } finally {
    endNotice();
  }
  const refused = app.get(refusedAnswers);
  if (!refused.length) notice.saved(location);
  // The file that is the document's from now on has none: the next save takes nothing away.
  for (const source of signed) source.signatureCount = 0;
  noteSaved(app, { location, version }, snapshot);
  if (built.thumbnails !== undefined)
    app.set(embeddedThumbnails, { saved: { edition: app.get(documentState).edition, count: built.thumbnails } });

  const isProtectedNow = isProtected(security) || !!certificates;
  const goesOn = (!!redactedPages || isProtectedNow) && (await reopen(app, snapshot, built.bytes));
  if (redactedPages) noteRemoval(app, { needsWholeSave: !goesOn });
  else app.set(redactionNote, { needsWholeSave: false });
  const done =
    leftOut(built, t('Enregistré')) ||
    (dirty && file?.attachedTo && savedOutside(location, file.attachedTo)) ||
    savedText(location, app.get(documentState).dirty, redactedPages, snapshot.extras);
  tellSaved(app, done, refused, isNewFile ? built.hiddenLayers : []);
  void followTraces(app, built, snapshot, { isNewFile: !!file?.location && file.location !== location });
}

/** Within so many bytes a file says that it is made for the Web. */
const HEADER = 1024;

/** Whether a creation profile has just made the document for the Web: no file of it is anywhere yet. */
function isNewForWeb(app: AppWindow) {
  const { file, sources } = app.get(documentState);
  return !file?.location && sources.some(({ bytes }) => latin1(bytes.subarray(0, HEADER)).includes('/Linearized'));
}

/**
 * Says what was done; or, where answers of the form were refused, that it was done without them, and shows the first. Who
 * hands the file out has to know of its hidden layers.
 */
export function tellSaved(
  app: AppWindow,
  done: string,
  [refused, ...others]: readonly RefusedAnswer[],
  hiddenLayers: readonly string[] = [],
) {
  if (!refused) return (hiddenLayers.length ? setNotice : setStatus)(app, withHiddenLayers(done, hiddenLayers));
  const { widget, message } = refused;
  const name = nameShown(widget);
  const count = others.length + 1;
  setNotice(
    app,
    count > 1
      ? t('Enregistré sans {count} réponses, qui restent à corriger. « {name} » : {message}', { count, name, message })
      : t('Enregistré sans la réponse à « {name} », qui reste à corriger : {message}', { name, message }),
  );
  goToField(app, refused);
}

async function withoutVersions(app: ActionWindow, { bytes, password }: DocumentSource) {
  const { askVersions } = await import('../../../pdf/versions/askVersions');
  return (await askVersions({ file: bytes }, 'present', { password }, app.signal)) ?? bytes;
}

/** Writes a file that the document still is, byte for byte. */
async function writeAgain(app: ActionWindow, { location, expected }: Target, bytes: Uint8Array, notice = '') {
  const { snapshot } = app.get(documentState);
  const version = await app.platform.saveTo(location, bytes, expected, app.signal);
  const isNewFile = ownFile(app)?.location !== location;
  noteSaved(app, { location, version }, snapshot);
  const done = t('Enregistré : {location}', { location });
  if (notice) setNotice(app, nextSentence(notice, done));
  else setStatus(app, done);
  void followTraces(app, { bytes, removedTexts: [] }, snapshot, { isNewFile });
}

/** The document goes on with the file that was written of its state `at`. */
export function noteSaved(app: AppWindow, { location, version }: WrittenFile, at: DocumentSnapshot) {
  const name = fileName(location);
  app.doc.markSaved({ name, location, version }, at);
  remember(app, name, location);
  forgetThumbnails(location);
}

const savedOutside = (location: string, title: string) =>
  t('Enregistré : {location}. Le fichier joint à « {title} » n’a pas changé : joignez-y celui-ci pour le remplacer.', {
    location,
    title,
  });

function savedText(
  location: string,
  editedMeanwhile: boolean,
  redactedPages: number,
  { security, certificates }: DocumentSnapshot['extras'],
) {
  if (editedMeanwhile)
    return t('Enregistré : {location}. Les modifications faites pendant l’enregistrement restent à enregistrer.', {
      location,
    });
  if (redactedPages)
    return t('Enregistré et caviardé ({redactedPages} page(s)) : {location}', { redactedPages, location });
  if (certificates) {
    const { length } = certificates.recipients;
    const who = length ? t('{length} destinataire(s)', { length }) : t('ses destinataires d’origine');
    return t('Enregistré et chiffré pour {who} : {location}', { who, location });
  }
  return isProtected(security)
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
