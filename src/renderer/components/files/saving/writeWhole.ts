// What a save does once it is known where: it loads with the first one.
import type { BuildResult } from '../../../../core/build/build';
import { nameShown } from '../../../../core/forms/formWidget';
import { latin1 } from '../../../../core/pdf/strings';
import { isProtected } from '../../../../core/protection/security';
import { holdsNamedVersion } from '../../../../core/revisions/holdsNamedVersion';
import type { FileVersion } from '../../../../core/saving/fileVersion';
import { fileName, withoutPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import type { DocumentSource } from '../../../pdf/opening/source';
import { reportError } from '../../../startUp';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { type DocumentSnapshot, documentState, pageCounts } from '../../../state/document/document';
import { reopenBuilt } from '../../../state/document/reopenBuilt';
import { unchangedArchive, unchangedSignedFile } from '../../../state/document/unchangedFile';
import { loadDocOptions } from '../../../state/files/docOptions';
import { remember } from '../../../state/files/recents';
import { forgetThumbnails } from '../../../state/files/recentThumbnails';
import { saveNotice } from '../../../state/files/saving';
import { goToField, type RefusedAnswer, refusedAnswers } from '../../../state/forms/formFilling';
import { setNotice, setStatus } from '../../../state/frame/status';
import { embeddedThumbnails } from '../../../state/pages/embeddedThumbnails';
import { followTraces } from '../../../state/redaction/lookForTraces';
import { noteRemoval, noteWritten, redactionNote } from '../../../state/redaction/redaction';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { aboutCovers } from './aboutCovers';
import { beginWriting, buildToSave } from './buildToSave';
import { countSignatures, signedFiles } from './endingSignatures';
import { aboutShownAgain, withHiddenLayers } from './hiddenLayers';
import { followsLayers, noteFollowing } from './layerState';
import { leftOut, nextSentence } from './leftOut';
import { withoutKnownInvoice } from './oldInvoice';
import { ownFile, type Target } from './target';
import { tellOldNames } from './tellOldNames';

interface WrittenFile {
  location: string;
  version: FileVersion;
}

/** Files as they were written here: they hold the present document alone. */
const writtenWhole = new WeakSet<FileVersion>();

/** Whoever has named a version finds it again, also after an ordinary save. Few files have to be read for it. */
export async function keepsVersions({ doc, platform }: AppWindow, { location, expected }: Target) {
  if (loadDocOptions().keepRevisions) return true;
  const known = expected && !(await platform.hasChanged(location, expected)) ? expected : undefined;
  if (known && writtenWhole.has(known)) return false;
  const opened = known && doc.sources().find(({ bytes }) => platform.isStoredAs(bytes, known));
  const stored = opened ?? (await platform.readFile(location).catch(() => undefined));
  return !!stored && holdsNamedVersion(stored.bytes);
}

/** The user may go on meanwhile: the file gets the document as it is now, and only that state counts as saved. */
export async function writeWhole(app: ActionWindow, target: Target) {
  beginWriting(app);
  const { location, expected } = target;
  const isNewFile = location !== ownFile(app)?.location;
  const signedFile = unchangedSignedFile(app);
  if (signedFile) return writeAgain(app, target, signedFile.bytes, isNewFile ? await aboutShownAgain(signedFile) : '');
  const keepLayerState = followsLayers(target, isNewFile);
  const archive = await unchangedArchive(app, keepLayerState);
  if (archive) return writeAgain(app, target, await withoutVersions(app, archive));
  const endedSignatures = await countSignatures(app);
  // What was added on an earlier day comes with them, and would become part of the redacted print.
  if (app.get(pageCounts).redactedPages) await allCommentsRead(app);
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
  // Signatures and their fields that the file has lost would go on being shown, and printed.
  const hasLostFields = endedSignatures > 0 || !!snapshot.extras.clearSignatureFields;
  const isOther = !!redactedPages || isProtectedNow || hasLostFields;
  const goesOn = isOther && (await reopen(app, snapshot, built.bytes));
  if (redactedPages) noteRemoval(app, { needsWholeSave: !goesOn });
  else app.set(redactionNote, { needsWholeSave: false });
  const losses = withoutKnownInvoice(app, built);
  const done =
    [leftOut(losses, t('Enregistré')), aboutCovers(snapshot.pages, t('Enregistré'))].filter(Boolean).join(' — ') ||
    (dirty && file?.attachedTo && savedOutside(location, file.attachedTo)) ||
    savedText(location, app.get(documentState).dirty, redactedPages, snapshot.extras);
  tellSaved(app, done, refused, isNewFile ? built.hiddenLayers : [], losses.hasOldInvoiceData);
  void followTraces(app, built, snapshot, { isNewFile: !!file?.location && file.location !== location }).then(() =>
    tellOldNames(app, built.bytes, snapshot),
  );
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
  stays = false,
) {
  if (!refused)
    return (hiddenLayers.length || stays ? setNotice : setStatus)(app, withHiddenLayers(done, hiddenLayers));
  const { widget, message } = refused;
  const name = nameShown(widget);
  const count = others.length + 1;
  const without =
    count > 1
      ? t('Enregistré sans {count} réponses, qui restent à corriger. « {name} » : {message}', { count, name, message })
      : t('Enregistré sans la réponse à « {name} », qui reste à corriger : {message}', { name, message });
  setNotice(app, withHiddenLayers(without, hiddenLayers));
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
export const reopen = (app: AppWindow, at: DocumentSnapshot, bytes: Uint8Array) =>
  reopenBuilt(app, at, bytes).catch(error => {
    reportError(t('enregistrement'), error);
    return false;
  });
