import { isProtected } from '../../../../core/protection/security';
import type { FileVersion } from '../../../../core/saving/fileVersion';
import { isScanEdit } from '../../../../core/text/scans/erasedAreas';
import { joinBytes } from '../../../../shared/joinBytes';
import { t } from '../../../i18n';
import { askVersions } from '../../../pdf/versions/askVersions';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import { type DocumentSnapshot, documentState, pageCounts } from '../../../state/document/document';
import { unchangedArchive, unchangedSignedFile } from '../../../state/document/unchangedFile';
import { loadDocOptions } from '../../../state/files/docOptions';
import { saveNotice } from '../../../state/files/saving';
import { setNotice, setStatus } from '../../../state/frame/status';
import { redactionNote } from '../../../state/redaction/redaction';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';
import { unlockAttachments } from '../passwords/unlockAttachments';
import { aboutCovers } from './aboutCovers';
import { aboutEndingSignatures, agreesToEnd } from './agreesToEnd';
import { beginWriting, buildToSave } from './buildToSave';
import { endingSignatures, signedFiles } from './endingSignatures';
import { followsLayers, noteFollowing } from './layerState';
import { joinLosses, leftOut } from './leftOut';
import { withoutKnownInvoice } from './oldInvoice';
import { isOutdated, type Target, writeTo } from './target';

/** Why the document has to be written in full, and alone. */
export function reasonForWhole(app: AppWindow) {
  const { security, certificates } = app.get(documentState).extras;
  if (certificates) return t('le document est chiffré');
  if (isProtected(security)) return t('le document est protégé par un mot de passe');
  const removes = app.get(pageCounts).redactedPages > 0 || app.get(redactionNote).needsWholeSave;
  return removes ? t('le caviardage doit effacer le contenu, versions précédentes comprises') : undefined;
}

interface Revision {
  /** What the user has called it, if he has asked for one. */
  label?: string | undefined;
  /** To another place, which he may choose when others have saved the file. */
  writeWhole(app: ActionWindow, target: Target): Promise<void>;
  noteSaved(app: AppWindow, file: { location: string; version: FileVersion }, at: DocumentSnapshot): void;
  /** The window goes on with the file that was made of the state `at`. */
  reopen(app: AppWindow, at: DocumentSnapshot, bytes: Uint8Array): Promise<boolean>;
}

/**
 * Adds the document to its file as a new version. Answers whether it was written, or
 * nothing where it has to be saved in full: who has asked for a revision is told why there is none.
 */
export async function addRevision(app: ActionWindow, target: Target, revision: Revision): Promise<boolean | undefined> {
  const { label } = revision;
  const refuse = (why: string) => {
    if (label === undefined) return undefined;
    setStatus(app, t('Révision impossible : {why}. Utilisez Enregistrer.', { why }));
    return false;
  };
  // A whole save asks what to do about a file that is gone.
  if ((await app.platform.fileVersion(target.location)).size === null) return undefined;
  const reason = reasonForWhole(app);
  if (reason) return refuse(reason);
  if (label === undefined && (await isSavedAlready(app))) {
    setStatus(app, t('Enregistré : {location}', { location: target.location }));
    return true;
  }
  if (!(await agreesToLaterVersion(app))) return false;
  if (!unchangedSignedFile(app) && !(await unlockAttachments(app))) return false;

  let refusal: 'encrypted' | 'damaged' | undefined;
  const written = await writeTo(
    app,
    target,
    async at => {
      if (at.location !== target.location) return revision.writeWhole(app, at);
      refusal = await write(app, at, revision);
    },
    undefined,
    { adds: true },
  );
  if (!refusal) return written;
  if (label !== undefined)
    return refuse(refusal === 'encrypted' ? t('le fichier enregistré est chiffré') : t('le fichier est endommagé'));
  return refusal === 'encrypted' || (await agreesToWhole()) ? undefined : false;
}

/** Who saves again out of habit gets no further version. */
async function isSavedAlready(app: AppWindow) {
  // Which layers are shown is no change of the document, but the user wants it saved.
  const isSaved = !app.get(documentState).dirty && !loadDocOptions().saveLayerState;
  return isSaved && !(await isOutdated(app));
}

/**
 * The signatures of the file stay, but readers will say that the document is no longer what was signed. Those of pages
 * that were taken from another file hold only there.
 */
async function agreesToLaterVersion(app: AppWindow) {
  const { own: signed, taken } = await endingSignatures(app);
  if (taken && !(await agreesToEnd(aboutEndingSignatures(taken)))) return false;
  return (
    !signed ||
    askConfirm({
      title: t('Document signé'),
      message: t(
        'Ce document porte {signed} {signed|signature numérique|signatures numériques}. {signed|Elle reste dans le fichier, mais ne vaut|Elles restent dans le fichier, mais ne valent} que pour la version signée : on verra que le document a été modifié depuis. Continuer ?',
        { signed },
      ),
      confirm: t('Enregistrer'),
    })
  );
}

const agreesToWhole = () =>
  askConfirm({
    title: t('Conserver les révisions'),
    message: t(
      'Ce fichier est endommagé : aucune révision ne peut y être ajoutée. L’enregistrer en entier ? Les versions précédentes n’y seront plus.',
    ),
    confirm: t('Enregistrer'),
    loses: true,
  });

async function write(app: ActionWindow, target: Target, { label = '', noteSaved, reopen }: Revision) {
  const { location, expected } = target;
  beginWriting(app);
  const { snapshot } = app.get(documentState);
  const endNotice = saveNotice(app).begin(location);
  let losses = joinLosses([]);
  try {
    const keepLayerState = followsLayers(target);
    const unchanged = unchangedSignedFile(app) ?? (await unchangedArchive(app, keepLayerState));
    const { thumbnails } = snapshot.extras;
    const build = async () => {
      const built = await buildToSave(app, { keepLayerState, ...(thumbnails && { thumbnails }) });
      losses = withoutKnownInvoice(app, built);
      return built;
    };
    const next = unchanged ?? (await build());
    const file = await unlessAborted(app.signal, app.platform.readFile(location));
    const appended = await askVersions(
      { file: file.bytes, next: next.bytes },
      'append',
      { label, keepsSignatures: true },
      app.signal,
    );
    if ('refusal' in appended) return appended.refusal;
    // What others have saved since is no part of this document: the user is asked first.
    const since = expected ?? file.version;
    const { version } = await app.platform.saveUpdated(location, file.bytes, appended.update, since, app.signal);
    if (keepLayerState) noteFollowing(version);
    noteSaved(app, { location, version }, snapshot);
    // What is signed, sent or copied next is this file, with all its signatures.
    if (signedFiles(app).length || snapshot.extras.clearSignatureFields)
      await reopen(app, snapshot, joinBytes([file.bytes, appended.update]));
  } finally {
    endNotice();
  }
  saveNotice(app).saved(location);
  // The version before has their pictures as they were.
  const correctedScansKept = snapshot.pages.filter(({ textEdits }) => textEdits.some(isScanEdit)).length;
  const added = t('Révision ajoutée au fichier');
  const lacks = [leftOut({ ...losses, correctedScansKept }, added), aboutCovers(snapshot.pages, added)]
    .filter(Boolean)
    .join(' — ');
  if (lacks) setNotice(app, lacks);
  else
    setStatus(
      app,
      label
        ? t('Révision « {label} » ajoutée au fichier : {location}', { label, location })
        : t('Révision ajoutée au fichier : {location}', { location }),
    );
  return undefined;
}
