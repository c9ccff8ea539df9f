import { isAbsolute } from 'node:path';
import type { savingMembers } from '../../bridge/saving';
import type { SaveOutcome } from '../../core/saving/saveFailure';
import { t } from '../i18n';
import { freeArrays } from '../largeArrays';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import { documentWriteOptions, writeDocument } from './documentWrite';
import { createUploads } from './uploads';
import { WriteError } from './writeError';

/** In bytes. The core holds a document whole until it is written. */
const MAX_SIZE = 4 * 1024 ** 3;

/** Receives documents from their pages and writes them. A page that closes meanwhile does not stop a write. */
export function createSavingHandlers(refuseFollower: (page: View) => void): PageHandlers<typeof savingMembers> {
  const uploads = createUploads();

  return {
    saveBegin({ view }, path, size, pdf) {
      refuseFollower(view);
      if (typeof path !== 'string' || !isAbsolute(path) || !isSize(size)) {
        throw new Error(t('Enregistrement refusé : emplacement ou taille invalide.'));
      }
      return uploads.begin(view, { path, size, pdf });
    },
    saveChunk: ({ view }, token, bytes) => uploads.add(view, token, bytes),
    saveCommit({ view }, token) {
      const { path, chunks, pdf } = uploads.take(view, token);
      const options = documentWriteOptions(path);
      const writing = writeDocument(path, chunks, { ...options, pdf: pdf && options.pdf === true });
      return outcomeOf(path, writing).finally(() => freeArrays(chunks));
    },
    saveAbort: ({ view }, token) => uploads.abort(view, token),
  };
}

const isSize = (size: unknown): size is number =>
  typeof size === 'number' && Number.isInteger(size) && size >= 0 && size <= MAX_SIZE;

async function outcomeOf(path: string, writing: ReturnType<typeof writeDocument>): Promise<SaveOutcome> {
  try {
    const { attempts, inPlace } = await writing;
    return { ok: true, attempts, inPlace };
  } catch (error) {
    if (!(error instanceof WriteError)) throw error;
    const { reason, code, backup } = error;
    return { ok: false, cause: reason, code, path, ...(backup && { backup }) };
  }
}
