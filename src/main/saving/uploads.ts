import { randomUUID } from 'node:crypto';
import type { FileVersion } from '../../core/saving/fileVersion';
import { t } from '../i18n';
import { freeArrays } from '../largeArrays';
import { onPageLost } from '../shell/onPageLost';
import type { View } from '../shell/shell';

/** In ms. A page that hangs must not keep a document in the core's memory. */
const UPLOAD_IDLE_MS = 5 * 60_000;

interface Announced {
  path: string;
  /** In bytes. */
  size: number;
  pdf: boolean;
  expected: FileVersion | undefined;
}
interface SaveUpload extends Announced {
  owner: View;
  chunks: Uint8Array[];
  received: number;
  timer: NodeJS.Timeout;
  /** Ends its timer and what it listens to. */
  release(): void;
}

/** The documents that pages are sending, each under a token that means nothing to other pages. */
export function createUploads() {
  const uploads = new Map<unknown, SaveUpload>();

  function uploadOf(page: View, token: unknown) {
    const upload = uploads.get(token);
    if (upload?.owner !== page) throw new Error(t('Enregistrement interrompu : recommencez.'));
    upload.timer.refresh();
    return upload;
  }

  function remove(token: unknown) {
    const upload = uploads.get(token);
    upload?.release();
    uploads.delete(token);
    return upload;
  }
  const forget = (token: unknown) => freeArrays(remove(token)?.chunks ?? []);

  return {
    begin(owner: View, announced: Announced): string {
      const token = randomUUID();
      const drop = () => forget(token);
      const timer = setTimeout(drop, UPLOAD_IDLE_MS);
      const unwatch = onPageLost(owner, drop);
      const release = () => {
        clearTimeout(timer);
        unwatch();
      };
      uploads.set(token, { ...announced, owner, chunks: [], received: 0, timer, release });
      return token;
    },

    add(page: View, token: unknown, bytes: unknown) {
      const upload = uploadOf(page, token);
      if (!(bytes instanceof Uint8Array) || upload.received + bytes.length > upload.size) {
        forget(token);
        throw incomplete();
      }
      upload.chunks.push(bytes);
      upload.received += bytes.length;
    },

    /** Hands the whole document over; the token is then worth nothing. */
    take(page: View, token: unknown) {
      const upload = uploadOf(page, token);
      if (upload.received < upload.size) {
        forget(token);
        throw incomplete();
      }
      remove(token);
      return upload;
    },

    abort(page: View, token: unknown) {
      if (uploads.get(token)?.owner === page) forget(token);
    },
  };
}

const incomplete = () => new Error(t('Enregistrement interrompu : contenu reçu incomplet.'));
