import { isAbsolute } from 'node:path';
import type { savingMembers } from '../../bridge/saving';
import { type SaveOutcome, writeFailureText } from '../../core/saving/saveFailure';
import { compact } from '../../shared/compact';
import { checkPageWrite } from '../files/pageAccess';
import { t } from '../i18n';
import { freeArrays } from '../largeArrays';
import type { PageHandlers } from '../shell/serve';
import type { Dialogs, MessageBox, View } from '../shell/shell';
import { documentWriteOptions, writeDocument, writeErrorMessage } from './documentWrite';
import { checkVersion, LONGEST_LOOK, presentVersion } from './fileVersion';
import { readStored } from './readStored';
import { createUploads } from './uploads';
import { codeOf, WriteError, writeError } from './writeError';
import { documentQueue } from './writeQueue';

/** In bytes. The core holds a document whole until it is written. */
const MAX_SIZE = 4 * 1024 ** 3;

/**
 * Receives documents from their pages and writes them. A page that closes meanwhile does not stop a write, and what it can't
 * tell any more is told in a box.
 */
export function createSavingHandlers(
  refuseFollower: (page: View) => void,
  openElsewhere: (page: View, path: string) => Promise<'inOtherTab' | 'inOtherWindow' | undefined>,
  dialogs: Pick<Dialogs, 'message'>,
): PageHandlers<typeof savingMembers> {
  const uploads = createUploads();

  return {
    fileVersion: (_caller, path) =>
      presentVersion(path).catch(error => {
        throw new Error(writeErrorMessage(writeError(error, path, { stage: 'check' }), path), { cause: error });
      }),
    hasChanged: (_caller, path, version) =>
      checkVersion(path, version, undefined, LONGEST_LOOK).then(
        () => false,
        error => {
          // Whoever saves learns it now, and can go elsewhere: a write would wait as long as the server likes.
          if (codeOf(error) === 'ETIMEDOUT') throw error;
          return error.reason === 'changed';
        },
      ),
    async saveBegin({ view }, path, size, pdf, expected) {
      refuseFollower(view);
      if (typeof path !== 'string' || !isAbsolute(path) || !isSize(size)) {
        throw new Error(t('Enregistrement refusé : emplacement ou taille invalide.'));
      }
      await checkPageWrite(path);
      return uploads.begin(view, { path, size, pdf, expected });
    },
    saveChunk: ({ view }, token, bytes) => uploads.add(view, token, bytes),
    async saveStored({ view }, token, stored) {
      const bytes = await readStored(stored);
      if (bytes) uploads.add(view, token, bytes);
      return !!bytes;
    },
    saveCommit({ view, signal }, token) {
      const { path, chunks, pdf, expected } = uploads.take(view, token);
      const options = documentWriteOptions(path);
      // An entry of its own in the queue: the program does not end before the user has read the box.
      return documentQueue.run(`${path}.${token}`, async () => {
        const allow = async () => {
          const reason = await openElsewhere(view, path);
          if (reason) throw new WriteError({ reason, code: 'EBUSY', stage: 'check', attempts: 0 });
        };
        const writing = writeDocument(path, chunks, { ...options, expected, pdf: pdf && options.pdf === true }, allow);
        const outcome = await outcomeOf(path, writing).finally(() => freeArrays(chunks));
        if (!outcome.ok && signal.aborted) await dialogs.message(null, notSaved(writeFailureText(outcome)));
        return outcome;
      });
    },
    saveAbort: ({ view }, token) => uploads.abort(view, token),
  };
}

const notSaved = (text: string): MessageBox => ({
  kind: 'error',
  title: 'Ostrel PDF',
  message: t('Enregistrement impossible : {text}', { text }),
  buttons: ['OK'],
});

const isSize = (size: unknown): size is number =>
  typeof size === 'number' && Number.isInteger(size) && size >= 0 && size <= MAX_SIZE;

async function outcomeOf(path: string, writing: ReturnType<typeof writeDocument>): Promise<SaveOutcome> {
  try {
    const { attempts, inPlace, version } = await writing;
    return { ok: true, attempts, inPlace, version };
  } catch (error) {
    if (!(error instanceof WriteError)) throw error;
    const { reason, code, backup, found } = error;
    return compact({ ok: false as const, cause: reason, code, path, backup, found });
  }
}
