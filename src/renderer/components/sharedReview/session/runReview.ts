import { participantName, reviewDir } from '../../../../core/sharedReview/reviewFiles';
import { t } from '../../../i18n';
import { commentRefusal } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { setNotice, setStatus } from '../../../state/frame/status';
import { keptReview } from '../../../state/sharedReview/keptReviews';
import { reviewExchange, reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';
import { exchangePages, restPages } from '../exchange/livePages';
import { syncComments } from '../exchange/syncComments';
import { type ActiveReview, fateOfUnsent } from './activeReview';
import { announce, announceEnd } from './announce';
import { findFolder } from './findFolder';
import { followView } from './followView';
import { ownPresence } from './ownPresence';
import { otherParticipants } from './participants';
import { pause } from './pause';
import { readSettings } from './settings';

const PACE_MS = { together: 1500, alone: 4000, unseen: 10_000 };
/** After an exchange that has failed, or told nothing yet. */
const COMMENTS_MS = 10_000;
/** How often the folder is asked though no file seems to be another. */
const ALL_ANEW_MS = 60_000;
/** Own comments leave so soon after they are made. */
const OWN_COMMENTS_MS = 3000;

/** A server that is away is not asked more often than a hidden tab asks. */
function pace(app: AppWindow) {
  if (document.hidden || app.get(reviewExchange).error) return PACE_MS.unseen;
  return app.get(reviewSession).participants.length ? PACE_MS.together : PACE_MS.alone;
}

/** Begins anew with the folder, once that is found. */
export async function runReview(app: AppWindow, review: ActiveReview, signal: AbortSignal) {
  const { folder, id, author } = review;
  const { reviewFiles: files } = app.platform;
  if (!app.get(reviewSession).settings) {
    const { settings, isOwn } = keptReview(id);
    app.set(reviewSession, { settings, isOwn });
  }
  if (!folder) return findFolder(app, signal);

  const folderOf = reviewDir(id);
  const ownFile = `${participantName(author || t('anonyme'))}.json`;
  const presence = ownPresence(app, review, `${folderOf}/presence/${ownFile}`, signal);
  const others = otherParticipants(app, review, `${folderOf}/presence`, ownFile);
  const follow = followView(app);
  let stamp: string | null = null;
  let exchangedAt = 0;
  let exchangedPages: unknown;

  async function meet() {
    if (!(await readSettings(app, review)) || signal.aborted) return;
    app.set(reviewSession, { joined: true });
    await presence.write();
    announce(app, review);
    announceEnd(app, review);
    await others.read();
    if (signal.aborted) return;
    follow();
    if (!app.get(reviewSession).settings?.live) return restPages(app);
    const name = await exchangePages(app);
    if (name) setStatus(app, t('Relecture partagée : pages mises à jour par {name}.', { name }));
  }

  /** What the files of all participants are, so that they are read when one of them is another. */
  async function publications() {
    const found = await files.list(folder, folderOf);
    return found
      .filter(({ name }) => name.endsWith('.json'))
      .map(({ name, mtime, size }) => `${name}:${mtime}:${size}`)
      .sort()
      .join('|');
  }

  async function exchange(hasMet: boolean) {
    if (signal.aborted || !app.get(reviewSession).joined) return;
    const now = Date.now();
    const before = stamp;
    stamp = await publications().catch(() => null);
    if (signal.aborted) return;
    const { pages } = app.get(documentState);
    const waited = now - exchangedAt;
    const isInStep = hasMet && stamp !== null && stamp === before && !app.get(reviewExchange).error;
    const isDue = waited > (isInStep ? ALL_ANEW_MS : COMMENTS_MS);
    const hasOwn = pages !== exchangedPages && waited > OWN_COMMENTS_MS;
    if (stamp === before && !isDue && !hasOwn) {
      if (isInStep && waited > COMMENTS_MS) app.set(reviewExchange, { synced: new Date() });
      return;
    }
    await syncComments(app);
    const { synced, error } = app.get(reviewExchange);
    // The exchange waits until all comments of the document are read.
    if (synced || error) exchangedAt = now;
    exchangedPages = app.get(documentState).pages;
    tellOfOutage();
  }

  let isAway = false;
  let toldAt: unknown;
  /** Again after each comment that can't leave: the status bar forgets what was said before it. */
  function tellOfOutage() {
    const { error } = app.get(reviewExchange);
    const { pages } = app.get(documentState);
    if (signal.aborted || (!!error === isAway && (!isAway || pages === toldAt))) return;
    [isAway, toldAt] = [!!error, pages];
    if (isAway) setNotice(app, app.get(commentRefusal) || `${error} ${app.get(fateOfUnsent)}`);
    else setStatus(app, t('Relecture partagée : le dossier commun répond de nouveau, les commentaires sont échangés.'));
  }

  while (!signal.aborted) {
    const hasMet = await meet().then(
      () => true,
      () => false,
    );
    await exchange(hasMet).catch(() => {});
    const { error, synced } = app.get(reviewExchange);
    // The drive that has it may come later.
    if (error && !synced) await findFolder(app, signal);
    await pause(pace(app), signal);
  }
}
