import {
  NETWORK_DIR,
  parsePresence,
  participantName,
  type ReviewInvitation,
} from '../../../../core/sharedReview/reviewFiles';
import { t } from '../../../i18n';
import type { Platform } from '../../../platform/platform';
import { loadCollabPrefs } from '../../../state/sharedReview/collabPrefs';

type Files = Platform['reviewFiles'];

export interface NetworkPresence {
  author: string;
  nickname: string;
  /** ISO date. */
  updated: string;
}

const GONE_MS = 90_000;

const nameOf = (author: string) => participantName(author || t('anonyme'));
export const presenceFile = (author: string) => `${NETWORK_DIR}/presence/${nameOf(author)}.json`;
export const invitationsFolder = (author: string) => `${NETWORK_DIR}/invitations/${nameOf(author)}`;

/** Who can be seen in a common folder, but for this author. */
export async function networkUsers(files: Files, folder: string, author: string): Promise<NetworkPresence[]> {
  const found = await files.list(folder, `${NETWORK_DIR}/presence`);
  // The server may have another clock: the file that this user's program has just written tells how late it is there.
  const own = loadCollabPrefs().visible && found.find(({ name }) => presenceFile(author).endsWith(`/${name}`));
  const now = own ? own.mtime : Date.now();
  const fresh = found.filter(({ mtime }) => now - mtime < GONE_MS);
  const read = await Promise.all(
    fresh.map(async ({ name }) => parsePresence(await files.read(folder, `${NETWORK_DIR}/presence/${name}`))),
  );
  const others = read.flatMap(user =>
    user && user.author !== author
      ? [[user.author, { author: user.author, nickname: user.nickname, updated: user.updated }] as const]
      : [],
  );
  const byAuthor = new Map(others);
  return [...byAuthor.values()].sort((a, b) => a.nickname.localeCompare(b.nickname, 'fr'));
}

/** Sends invitations one after the other: the first that fails ends it. */
export async function sendInvitations(
  files: Files,
  { folder, id }: { folder: string; id: string },
  users: readonly string[],
  invitation: Omit<ReviewInvitation, 'sent'>,
) {
  for (const user of users) {
    const sent = new Date().toISOString();
    await files.write(folder, `${invitationsFolder(user)}/${id}.json`, JSON.stringify({ ...invitation, sent }));
  }
}
