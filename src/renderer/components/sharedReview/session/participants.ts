import { parsePresence, presenceAlive, type ReviewPresence } from '../../../../core/sharedReview/reviewFiles';
import { type ReviewParticipant, reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';
import type { ActiveReview } from './activeReview';

const GONE_MS = 20_000;

interface Known {
  mtime: number;
  presence: ReviewPresence | null;
  /** When his file was last found changed, by the clock of this workstation: that of his own may be wrong. */
  seen: number;
}

/** Finds out who else is there. */
export function otherParticipants(app: AppWindow, { folder, author }: ActiveReview, path: string, ownFile: string) {
  const { reviewFiles: files } = app.platform;
  let known = new Map<string, Known>();

  async function lookAt(name: string, mtime: number): Promise<Known> {
    const before = known.get(name);
    if (before?.mtime === mtime) return before;
    const presence = parsePresence(await files.read(folder, `${path}/${name}`));
    const now = Date.now();
    return { mtime, presence, seen: before || (presence && presenceAlive(presence, now, GONE_MS)) ? now : 0 };
  }

  return {
    async read() {
      const found = new Map<string, Known>();
      for (const { name, mtime } of await files.list(folder, path))
        if (name !== ownFile) found.set(name, await lookAt(name, mtime));
      known = found;

      const { settings, participants: before } = app.get(reviewSession);
      const byAuthor = new Map<string, ReviewParticipant>();
      for (const { presence, seen } of [...known.values()].sort((a, b) => a.seen - b.seen)) {
        const isThere = presence && presence.author !== author && Date.now() - seen < GONE_MS;
        if (isThere && !settings?.removed.includes(presence.author))
          byAuthor.set(presence.author, { ...presence, initiator: presence.author === settings?.initiator });
      }
      const participants = [...byAuthor.values()].sort((a, b) => a.nickname.localeCompare(b.nickname, 'fr'));
      if (JSON.stringify(participants) !== JSON.stringify(before)) app.set(reviewSession, { participants });
    },
  };
}
