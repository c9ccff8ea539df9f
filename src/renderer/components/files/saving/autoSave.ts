// A copy of the document for the case that its page or the program fails. It never touches the user's file.
import type { RecoveryRecord } from '../../../../bridge/recovery';
import type { Pages } from '../../../../core/document/pageList';
import { soundStyle, soundZones } from '../../../../core/redaction/soundZones';
import { addZones, clearRedactions, zonesOf } from '../../../../core/redaction/zones';
import { compact } from '../../../../shared/compact';
import { allOff } from '../../../../shared/signal';
import { noteEvent } from '../../../activityNotes';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { baseName, documentState, documentTitle } from '../../../state/document/document';
import { savingDenied } from '../../../state/document/protection';
import { loadAutoSave, onAutoSaveChange } from '../../../state/files/recovery';
import { busy, setNotice } from '../../../state/frame/status';
import { noteRemoval, redactionNote } from '../../../state/redaction/redaction';
import { hasUnsaved, writtenDocument, writtenRevision } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice, derive, until, watch } from '../../../window/slices';
import { followsLayers } from './layerState';
import { ownFile } from './target';

/** In bytes. Whoever only looks at another window would feel it if a larger document were copied each time. */
const QUICK_TO_COPY = 20 * 1024 ** 2;

const ownCopy = defineSlice({
  key: crypto.randomUUID() as string,
  /** The core holds a copy under this key, or is being sent one. */
  held: false,
  /** The state of which it is a copy. */
  last: undefined as object | undefined,
  writing: false,
  /** The user knows that there is none. */
  isUnkeptTold: false,
  /** He knows that the last one failed. */
  isFailureTold: false,
});

const lockedCopies = () => import('./lockedCopies');

/** Zones are set aside, not applied: nothing is removed from a document before the user saves it. */
export function recoverySnapshot(pages: Pages) {
  const zones = pages.flatMap((page, rank) => (page.redactions.length ? [[rank, zonesOf(page)] as const] : []));
  return { pages: clearRedactions(pages), redactions: zones.length ? Object.fromEntries(zones) : undefined };
}

export const restoreRedactions = (pages: Pages, zones: RecoveryRecord['redactions'] = {}) =>
  Object.entries(zones).reduce(
    (restored, [rank, ofPage]) => addZones(restored, pages[Number(rank)]?.id ?? '', soundZones(ofPage)),
    pages,
  );

/** Answers whether a copy was due and has been written. */
export async function writeNow(app: AppWindow) {
  const { recovery } = app.platform;
  const { file, sources, edition } = app.get(documentState);
  const [snapshot, revision] = [app.get(writtenDocument), app.get(writtenRevision)];
  const { key, last, writing } = app.get(ownCopy);
  const own = ownFile(app);
  const isDue = app.get(hasUnsaved) && revision !== last && snapshot.pages.length > 0 && !app.get(savingDenied);
  if (!recovery || !isDue || writing) return false;

  const secret = snapshot.extras.certificates
    ? await (await lockedCopies()).copySecret(app, snapshot.extras)
    : undefined;
  // To ask again could ask the user again to unlock his keyring.
  const locked = secret && (app.get(ownCopy).isUnkeptTold ? null : await recovery.lock(secret));
  if (locked === null) return tellUnkept(app);

  const { pages, redactions } = recoverySnapshot(snapshot.pages);
  const meta = compact({
    name: app.get(documentTitle),
    location: file?.location,
    version: file?.version,
    savedAt: new Date().toISOString(),
    pageCount: pages.length,
    redactions,
    redactionStyle: snapshot.extras.redactionStyle,
    isRedacted: app.get(redactionNote).needsWholeSave || undefined,
    signatures: sources.reduce((count, source) => count + source.signatureCount, 0) || undefined,
    locked,
    protected: snapshot.extras.security?.userPassword ? (true as const) : undefined,
  });
  app.set(ownCopy, { writing: true });
  try {
    const { bytes } = await app.doc.build(pages, {
      title: app.get(baseName),
      isWhole: true,
      isBackup: true,
      // Once it is recovered, the copy takes the place of the file.
      keepLayerState: !!own && followsLayers(own),
      extras: snapshot.extras,
    });
    // The document may have been saved, closed or replaced meanwhile, or something in it removed for good.
    if (app.get(unsavedEdition) !== edition || app.get(ownCopy).key !== key) return false;
    app.set(ownCopy, { held: true });
    await recovery.write(key, meta, bytes);
    // Or while it was on its way, and the word to clear it has come first.
    if (app.get(ownCopy).key === key) app.set(ownCopy, { last: revision, isFailureTold: false });
    else await recovery.clear(key);
    return true;
  } finally {
    app.set(ownCopy, { writing: false });
  }
}

/** An older copy may be open to everybody. */
function tellUnkept(app: AppWindow) {
  clear(app);
  if (app.get(ownCopy).isUnkeptTold) return false;
  app.set(ownCopy, { isUnkeptTold: true });
  setNotice(
    app,
    t(
      'Ce poste ne peut pas garder de copie de récupération d’un document chiffré pour ses destinataires : enregistrez-le régulièrement.',
    ),
  );
  return false;
}

function clear(app: AppWindow) {
  const { key, held, writing } = app.get(ownCopy);
  if (!held && !writing) return;
  // The next document gets another key: this one may be offered again, should its files stay.
  app.set(ownCopy, { key: crypto.randomUUID(), held: false, last: undefined });
  app.platform.recovery?.clear(key).catch(() => {});
}

/** Once content was removed from the document, no copy may hold it: neither the last one nor one that is being made. */
async function replaceCopy(app: AppWindow) {
  const { held, writing } = app.get(ownCopy);
  if (!held && !writing) return;
  clear(app);
  await until(app, ownCopy, copy => !copy.writing);
  await writeNow(app);
}

/** The document that was just opened from a copy gets back what the copy lacks, and keeps it up to date from now on. */
export async function adoptRecovered(app: AppWindow, copy: RecoveryRecord) {
  const { key, redactions, redactionStyle, isRedacted, signatures = 0 } = copy;
  const certificates = copy.locked && (await (await lockedCopies()).lockedCopy(app, copy))?.certificates;
  if (certificates) app.doc.updateExtras(extras => ({ ...extras, certificates }));
  if (redactionStyle) app.doc.updateExtras(extras => ({ ...extras, redactionStyle: soundStyle(redactionStyle) }));
  if (redactions) app.doc.update(pages => restoreRedactions(pages, redactions));
  if (isRedacted) noteRemoval(app, { needsWholeSave: true, isOnlyHere: true });
  // A save replaces the signed file, and must still ask.
  for (const source of app.get(documentState).sources) source.signatureCount ||= signatures;
  if (await app.platform.recovery?.adopt(key).catch(() => false))
    app.set(ownCopy, { key, held: true, last: undefined });
}

/** Names the document for as long as it has unsaved changes. */
const unsavedEdition = derive(
  ({ get }) => [get(hasUnsaved), get(documentState).edition],
  (isDirty, edition) => (isDirty ? edition : null),
);

/** Text that was typed leaves its field before the document has it: for that moment nothing seems unsaved. */
function onNothingUnsaved(app: AppWindow, onEnd: () => void) {
  let last = app.get(unsavedEdition);
  return watch(
    app,
    unsavedEdition,
    edition => edition,
    () =>
      queueMicrotask(() => {
        const edition = app.get(unsavedEdition);
        if (edition === last) return;
        if (last !== null) onEnd();
        last = edition;
      }),
  );
}

/** Whoever counts on his copies must know that there are none: on a full profile each of them fails. */
function tellFailure(app: AppWindow, error: unknown) {
  noteEvent('récupération', `copie impossible : ${describeLoadError(error)}`);
  if (app.get(ownCopy).isFailureTold || !app.get(hasUnsaved)) return;
  app.set(ownCopy, { isFailureTold: true });
  setNotice(
    app,
    t(
      'La copie de récupération de vos modifications n’a pas pu être écrite (disque plein ?) : enregistrez votre document.',
    ),
  );
}

/** Before something that the page may not survive. Nobody has to wait for a copy that fails. */
export async function writeAhead(app: AppWindow) {
  if (loadAutoSave().enabled) await writeNow(app).catch(error => tellFailure(app, error));
}

export function followChanges(app: AppWindow) {
  let timer: ReturnType<typeof setInterval> | undefined;
  let isPutOff = false;
  /** An action comes first, which the user may be waiting for. During one that takes long he goes on with his document. */
  function onTime() {
    isPutOff = app.get(busy) && !isPutOff;
    if (!isPutOff) void writeNow(app).catch(error => tellFailure(app, error));
  }
  function restart() {
    const { enabled, minutes } = loadAutoSave();
    clearInterval(timer);
    if (enabled) timer = setInterval(onTime, minutes * 60_000);
  }
  restart();
  // Whoever lets the browser or the system close this window does it from another one: no question comes then.
  async function leave() {
    const size = app.get(documentState).sources.reduce((sum, { bytes }) => sum + bytes.length, 0);
    if (size > QUICK_TO_COPY) return;
    await until(app, busy, isBusy => !isBusy);
    await writeAhead(app);
  }
  addEventListener('blur', leave);
  return allOff(
    () => removeEventListener('blur', leave),
    () => {
      clearInterval(timer);
      // The window stops only when it can't be drawn any more. The document is still there: a last copy loses nothing.
      void writeAhead(app);
    },
    onAutoSaveChange(restart),
    onNothingUnsaved(app, () => clear(app)),
    // Something may be left to save all the same. A copy of before would be offered, and saved, as the file of before.
    watch(
      app,
      documentState,
      ({ file }) => file,
      () => clear(app),
    ),
    watch(
      app,
      redactionNote,
      ({ removals }) => removals,
      () => void replaceCopy(app).catch(error => tellFailure(app, error)),
    ),
  );
}
