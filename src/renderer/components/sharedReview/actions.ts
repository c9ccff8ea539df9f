// What the dialog of a shared review does.
import { accessCodeMatches, newAccessCode } from '../../../core/sharedReview/accessCode';
import { plainFileName, type ReviewSettings, reviewDir } from '../../../core/sharedReview/reviewFiles';
import { withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { authorState } from '../../state/comments/author';
import { documentState, documentTitle } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import { keepReview } from '../../state/sharedReview/keptReviews';
import { reviewUi } from '../../state/sharedReview/reviewUi';
import { reviewSession } from '../../state/sharedReview/session';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { messageFile } from '../files/sending/messageFile';
import { sendInvitations } from './network/networkFiles';
import { isInitiator, reviewHere } from './session/activeReview';
import { noteAnnounced } from './session/announce';
import { likelyFolder } from './session/findFolder';
import { writeSettings } from './session/settings';

export interface StartChoice {
  folder: string;
  code: string;
  mode: ReviewSettings['mode'];
  live: boolean;
}

/** `code` is null for none. */
export interface SecurityChange {
  /**
   * A field left out keeps what the settings already hold, so a caller names just what it changes.
   */
  mode?: ReviewSettings['mode'];
  code?: string | null;
  live?: boolean;
  readmit?: true;
}

/**
 * A UUID without its four hyphens has 32 hex digits, of which the first 16 are kept. One of these
 * is the fixed version digit, which leaves 60 random bits.
 */
const newReviewId = () => crypto.randomUUID().replaceAll('-', '').slice(0, 16);

/** The settings are there before the document names the review. */
export async function startReview(app: AppWindow, { folder, code, mode, live }: StartChoice) {
  const review = { folder, id: newReviewId() };
  const accessCode = newAccessCode(code);
  // Awaited before anything else changes: if writing fails, the document has no review and the
  // session state stays as it was. `live` and `code` are spread in only when set, so their absence
  // means no live sharing and no access code.
  const settings = await writeSettings(app, review, {
    initiator: app.get(authorState).author,
    isNoted: true,
    mode,
    ...(live && { live }),
    ...(accessCode && { code: accessCode }),
    invited: [],
    removed: [],
    updated: '',
  });
  keepReview(review.id, { folder, isOwn: true });
  noteAnnounced(app, review.id);
  // The document carries just the folder and the id; the settings themselves stay in the folder
  // and in the session state.
  app.doc.updateExtras(extras => ({ ...extras, review }));
  app.set(reviewSession, { folder, settings, isOwn: true, unlocked: true });
  setStatus(
    app,
    t(
      'Relecture partagée démarrée : invitez les relecteurs, ou enregistrez le document et envoyez-le leur ; leurs commentaires apparaîtront ici.',
    ),
  );
}

/** Writes what the initiator has changed of the settings. Where there are none, the review isn't either. */
async function changeSettings(app: AppWindow, change: (settings: ReviewSettings) => ReviewSettings) {
  // Does nothing, and reports nothing, while the document has no review or its settings haven't
  // arrived.
  const review = app.get(reviewHere);
  const { settings } = app.get(reviewSession);
  if (!review || !settings) return;
  // A folder that fails the check rejects here, before any writing, and the caller's attempt gets
  // the error.
  await app.platform.reviewFiles.check(review.folder, review.id);
  const written = await writeSettings(app, review, change(settings));
  // The session takes what writeSettings answers, not what was passed in, so the state matches
  // what was written.
  app.set(reviewSession, { settings: written, unlocked: true });
}

/** The user shows where the common folder is on this workstation. */
export async function chooseFolder(app: AppWindow) {
  const { reviewFiles: files } = app.platform;
  const review = app.get(reviewHere);
  // Without a review the picker isn't opened, and a cancelled picker gives no folder; both leave
  // everything as it is.
  const folder = review && (await files.pickFolder(t('Dossier commun de la relecture (réseau, OneDrive…)')));
  if (!folder) return;
  await files.check(folder, review.id);
  keepReview(review.id, { folder });
  // Choosing a folder also ends the absence, since the user has just pointed at the folder
  // himself.
  app.set(reviewSession, { folder, absence: null });
}

/**
 * `live` and `code` are taken out of the old settings first and put back only when they still
 * apply. Otherwise `{ live: false }` or `{ code: null }` would leave the old value standing in the
 * spread.
 */
export const changeSecurity = (app: AppWindow, { mode, code, live, readmit }: SecurityChange) =>
  changeSettings(app, ({ live: wasLive, code: before, ...settings }) => {
    // Three cases: null drops the code, a typed text replaces it, and undefined or an empty text
    // keeps the one before. A change of `{ mode: 'secure' }` therefore leaves the access code
    // alone.
    const accessCode = code === null ? undefined : (code && newAccessCode(code)) || before;
    return {
      ...settings,
      ...(mode && { mode }),
      ...(readmit && { removed: [] }),
      ...((live ?? wasLive) && { live: true }),
      ...(accessCode && { code: accessCode }),
    };
  });

/**
 * The union of both lists in order of first appearance: ['Anna'] with ['Anna', 'Ben'] gives
 * ['Anna', 'Ben'].
 */
const joined = (names: readonly string[], more: readonly string[]) => [...new Set([...names, ...more])];

/**
 * The list holds author names, not nicknames. Removing somebody twice leaves one entry, and
 * changeSecurity with `readmit` empties the list as a whole.
 */
export const removeParticipant = (app: AppWindow, author: string) =>
  changeSettings(app, settings => ({ ...settings, removed: joined(settings.removed, [author]) }));

/**
 * The invited get a copy of the document as it is now, with its protection. Answers false when the user has left a
 * question.
 */
export async function inviteToReview(app: ActionWindow, users: readonly string[]) {
  const { reviewFiles: files } = app.platform;
  const review = app.get(reviewHere);
  if (!review) return false;
  const title = app.get(documentTitle);
  const copy = await messageFile(app, { title: withoutPdf(title) });
  if (!copy) return false;

  // Read only now, because messageFile may have waited for the user and the settings may have
  // changed meanwhile.
  const { settings } = app.get(reviewSession);
  const from = app.get(authorState).author;
  // A title of which nothing usable is left still needs a file name, hence the fallback.
  const name = plainFileName(withoutPdf(title)) || 'document';
  const document = `${reviewDir(review.id)}/document/${name}.pdf`;
  // The copy is written before the invitations go out, since each invitation names its path:
  // nobody is pointed to a document that failed to be written.
  await files.write(review.folder, document, copy.bytes);
  await sendInvitations(files, review, users, { from, reviewId: review.id, title, document, coded: !!settings?.code });
  // Only the initiator writes the settings, so an invitation from another participant is sent
  // without being recorded in `invited`.
  if (app.get(isInitiator))
    await changeSettings(app, settings => ({ ...settings, invited: joined(settings.invited, users) }));
  const sent = t('Invitation envoyée à : {names}.', { names: users.join(', ') });
  setStatus(app, [sent, copy.lacks].filter(Boolean).join(' '));
  return true;
}

/** The others hear of it, unless the folder is away. */
export function stopReview(app: AppWindow) {
  // Review and settings are taken before the document forgets the review below, as the write still
  // needs both.
  const review = app.get(reviewHere);
  const { settings } = app.get(reviewSession);
  if (review && settings) {
    const { check } = app.platform.reviewFiles;
    const tell = () => writeSettings(app, review, { ...settings, ended: true });
    // Not awaited, and a failure is swallowed: the review stops in this window even when the
    // folder can't be reached.
    check(review.folder, review.id)
      .then(tell)
      .catch(() => {});
  }
  // Takes out the `review` entry alone; the other extras of the document stay.
  app.doc.updateExtras(({ review: _, ...extras }) => extras);
  app.set(reviewUi, { open: false });
  setStatus(app, t('Relecture partagée arrêtée (enregistrez le document pour que les autres ne la rejoignent plus).'));
}

export function leaveReview(app: AppWindow) {
  leaveQuietly(app);
  setStatus(app, t('Vous avez quitté la session : plus rien n’est échangé dans cette fenêtre.'));
}

/**
 * The document keeps its `review` entry, unlike in stopReview, so rejoinReview can lead back by
 * clearing `absence`.
 */
const leaveQuietly = (app: AppWindow) =>
  app.set(reviewSession, { absence: 'left', joined: false, needsCode: false, participants: [] });

/** Who has refused the folder is asked again. */
export async function rejoinReview(app: AppWindow) {
  const { review } = app.get(documentState).extras;
  const { absence } = app.get(reviewSession);
  // Only a refused folder needs the user's consent again. If he refuses once more, the absence
  // stays; after 'left' or 'removed' it is cleared without a question.
  if (!review || (absence === 'refused' && !(await app.platform.reviewFiles.agree(likelyFolder(review), true)))) return;
  app.set(reviewSession, { absence: null });
}

/** Answers whether it is the right one. */
export function submitCode(app: AppWindow, code: string) {
  const { settings } = app.get(reviewSession);
  // While the settings aren't known, no code counts as right.
  const isRight = !!settings && accessCodeMatches(settings, code);
  if (isRight) app.set(reviewSession, { unlocked: true, needsCode: false });
  return isRight;
}
