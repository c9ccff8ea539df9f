import { parseInvitation, type ReviewInvitation } from '../../../../core/sharedReview/reviewFiles';
import { allOff } from '../../../../shared/signal';
import { t } from '../../../i18n';
import { authorState } from '../../../state/comments/author';
import { loadCollabPrefs, onCollabPrefs } from '../../../state/sharedReview/collabPrefs';
import { reviewUi } from '../../../state/sharedReview/reviewUi';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice, derive, during } from '../../../window/slices';
import { pause } from '../session/pause';
import { invitationsFolder, presenceFile } from './networkFiles';

const EVERY_MS = 15_000;
/** The longest that a timer can wait: until the page comes into sight. */
const UNTIL_SEEN = 2 ** 31 - 1;

const preferences = defineSlice({ prefs: loadCollabPrefs() });

/** Null while the user doesn't want to be seen. */
const place = derive(
  ({ get }) => {
    const { folder, visible, nickname } = get(preferences).prefs;
    return [visible && folder, nickname, get(authorState).author];
  },
  (folder, nickname, author) =>
    folder ? { folder, nickname: nickname.trim() || author || t('anonyme'), author } : null,
);

type Place = NonNullable<ReturnType<typeof place.compute>>;

/** Of all tabs one says that the user is there; those that he sees look for his invitations. */
export function followNetwork(app: AppWindow) {
  const renew = () => app.set(preferences, { prefs: loadCollabPrefs() });
  renew();
  return allOff(
    onCollabPrefs(renew),
    during(
      app,
      place,
      place => place,
      (place, signal) => {
        void navigator.locks
          .request('ostrel.collaboration', { signal }, () => showPresence(app, place, signal))
          .catch(() => {});
        void watchInvitations(app, place, signal);
      },
    ),
  );
}

async function showPresence({ platform }: AppWindow, { folder, author, nickname }: Place, signal: AbortSignal) {
  const { reviewFiles: files } = platform;
  const path = presenceFile(author);
  while (!signal.aborted) {
    const presence = { author, nickname, updated: new Date().toISOString() };
    // A folder that is away now may be there next time.
    await files.write(folder, path, JSON.stringify(presence)).catch(() => {});
    await pause(EVERY_MS, signal);
  }
  await files.remove(folder, path).catch(() => {});
}

async function watchInvitations(app: AppWindow, { folder, author }: Place, signal: AbortSignal) {
  const { reviewFiles: files } = app.platform;
  const path = invitationsFolder(author);
  async function look() {
    const found = await files.list(folder, path);
    const texts = await Promise.all(found.map(({ name }) => files.read(folder, `${path}/${name}`)));
    if (signal.aborted) return;
    const invitations = texts.flatMap((text, at) => {
      const invitation = parseInvitation(text);
      // Under another name, as copies of a cloud client have, it could not be answered for good.
      return invitation && found[at]?.name === `${invitation.reviewId}.json` ? [invitation] : [];
    });
    if (JSON.stringify(invitations) !== JSON.stringify(app.get(reviewUi).invitations))
      app.set(reviewUi, { invitations });
  }
  while (!signal.aborted) {
    if (!document.hidden) await look().catch(() => {});
    await pause(document.hidden ? UNTIL_SEEN : EVERY_MS, signal);
  }
  app.set(reviewUi, { invitations: [] });
}

/** For all windows. */
export async function forgetInvitation(app: AppWindow, { reviewId }: ReviewInvitation) {
  const { invitations } = app.get(reviewUi);
  app.set(reviewUi, { invitations: invitations.filter(invitation => invitation.reviewId !== reviewId) });
  const path = `${invitationsFolder(app.get(authorState).author)}/${reviewId}.json`;
  await app.platform.reviewFiles.remove(loadCollabPrefs().folder, path).catch(() => {});
}

/** Until this window is opened again. */
export const postponeInvitation = (app: AppWindow, { reviewId }: ReviewInvitation) =>
  app.set(reviewUi, { postponed: new Set([...app.get(reviewUi).postponed, reviewId]) });
