import { dirname } from 'node:path';
import type { sharedReviewMembers } from '../../bridge/sharedReview';
import { t } from '../i18n';
import { codeOf } from '../saving/writeError';
import type { PageHandlers } from '../shell/serve';
import type { Dialogs } from '../shell/shell';
import { createAgreedFolders } from './agreedFolders';
import { createFolderTurns } from './folderTurns';
import {
  checkPlace,
  checkReview,
  listReviewFiles,
  publishReview,
  readReview,
  readReviewFile,
  removeReviewFile,
  reviewPath,
  writeReviewFile,
} from './reviewFolder';

/** For a large PDF on a slow line. */
const PDF_MS = 600_000;

/** By the last one Windows means that the server can't be reached, or the cloud. */
const AWAY = ['ENOENT', 'ENOTDIR', 'ENETUNREACH', 'EHOSTDOWN', 'ETIMEDOUT', 'UNKNOWN'];

/** What the system says, as a sentence for the user. */
export function explained(cause: Error, folder: string) {
  if (!('code' in cause)) return cause;
  const code = codeOf(cause);
  if (code === 'ENOSPC' || code === 'EDQUOT')
    return new Error(t('Le dossier commun « {folder} » est plein.', { folder }), { cause });
  const text = AWAY.includes(code)
    ? t('Le dossier commun « {folder} » est introuvable ou hors d’atteinte.', { folder })
    : t('Le dossier commun « {folder} » refuse l’écriture ou la lecture ({code}).', { folder, code });
  return new Error(text, { cause });
}

/** Participants of a review meet in a folder that all of them reach: there is no server. */
export function createSharedReview(
  profile: string,
  dialogs: Pick<Dialogs, 'message' | 'pickFolder'>,
  inTurn = createFolderTurns(),
): PageHandlers<typeof sharedReviewMembers> {
  const folders = createAgreedFolders(profile, dialogs);

  function inFolder<T>(folder: string, work: () => Promise<T>) {
    if (!folders.isAgreed(folder)) {
      throw new Error(t('Vous n’avez pas accepté la relecture partagée dans « {folder} ».', { folder }));
    }
    return inTurn(folder, () => work().catch(error => Promise.reject(explained(error, folder))));
  }
  /** The large files of a folder take turns of their own, so that the small ones go on. */
  function inFile<T>(folder: string, path: string, work: (target: string) => Promise<T>) {
    const target = reviewPath(folder, path);
    if (/\.json$/i.test(path)) return inFolder(folder, () => work(target));
    return inFolder(folder, async () => {}).then(() =>
      inTurn(`${folder} (PDF)`, () => work(target).catch(error => Promise.reject(explained(error, folder))), PDF_MS),
    );
  }

  const check = (folder: string, id: string) => inFolder(folder, () => checkReview(folder, id));

  /** Where the review is: there, or in another common folder of this workstation. Else fails with what is wrong there. */
  async function find(folder: string, id: string) {
    // All at once: a server that is away takes its time.
    const looks = [folder, ...folders.all()].map(async place => {
      try {
        await check(place, id);
        return { place };
      } catch (error) {
        return { error };
      }
    });
    for (const look of looks) {
      const { place } = await look;
      if (place !== undefined) return place;
    }
    throw (await looks[0])?.error;
  }

  return {
    reviewFolderPick: ({ view }, title, folder) => folders.pick(view, title, folder),
    reviewFolderAgree: ({ view }, folder, again) => folders.agree(view, folder, again),
    reviewFolderFind: (_caller, folder, id) => find(folder, id),
    reviewFolderCheck: (_caller, folder, id) => check(folder, id),
    reviewSync: (_caller, folder, id, author, known) => inFolder(folder, () => readReview(folder, id, author, known)),
    reviewPublish: (_caller, folder, id, author, json) =>
      inFolder(folder, () => publishReview(folder, id, author, json)),
    reviewFileWrite(_caller, folder, path, data) {
      if (typeof data !== 'string' && !(data instanceof Uint8Array)) throw new Error('neither text nor bytes');
      return inFile(folder, path, async target => {
        await checkPlace(folder, path);
        await writeReviewFile(target, data);
      });
    },
    reviewFileRead: (_caller, folder, path, asBytes) => inFile(folder, path, target => readReviewFile(target, asBytes)),
    reviewFileList(_caller, folder, path) {
      // Also the folder of a review itself, which holds the comments.
      const target = dirname(reviewPath(folder, `${path}/-`));
      return inFolder(folder, () => listReviewFiles(target));
    },
    reviewFileRemove: (_caller, folder, path) => inFile(folder, path, removeReviewFile),
  };
}
