import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { fileURLToPath } from 'node:url';
import { MOST_SETTINGS_BYTES } from '../../../core/protectionSettings/format';
import { fileName } from '../../../shared/fileName';
import { checkPageRead } from '../../files/pageAccess';
import { unreadable } from '../../files/readPdf';
import { t } from '../../i18n';
import { askOnward } from '../../net/askOnward';
import { TOO_LONG } from '../../net/failureText';
import { codedError, codeOf } from '../../saving/writeError';
import { isWebAddress } from '../servers/download';

const LIMIT_MS = 20_000;

const tooLarge = (cause?: unknown) => new Error(t('fichier de paramètres trop gros (5 Mo au plus)'), { cause });
const silent = (cause?: unknown) => new Error(t('serveur des paramètres injoignable (délai dépassé)'), { cause });

/** From a web address, a "file:" address or a path, which may be that of a share. Fails with the end of a sentence. */
export async function fetchSettings(given: string, limitMs = LIMIT_MS): Promise<Uint8Array> {
  const address = given.trim();
  if (!address) throw new Error(t('adresse des paramètres vide'));
  if (isWebAddress(address)) return fromWeb(address, limitMs);
  const path = /^file:/i.test(address) ? fileURLToPath(address) : address;
  // "mairie.fr/p.json" would be a file below the folder in which the program was started.
  if (!isAbsolute(path))
    throw new Error(t('adresse non prise en charge : http, https ou chemin de fichier (partage réseau)'));
  return fromFile(path, limitMs);
}

async function fromWeb(address: string, limitMs: number) {
  const headers = { 'Cache-Control': 'no-cache' };
  const answer = await askOnward(address, { method: 'GET', headers, limitMs, maxBody: MOST_SETTINGS_BYTES }).catch(
    error => {
      const { cause } = error as Error;
      if (codeOf(cause) === TOO_LONG) throw tooLarge(cause);
      throw (cause as Error | undefined)?.name === 'TimeoutError' ? silent(cause) : error;
    },
  );
  const { status, body = new Uint8Array() } = answer;
  if (status < 200 || status > 299) throw new Error(t('le serveur répond {status}', { status }));
  return body;
}

/** A share whose server is away may keep a reader waiting for minutes. */
async function fromFile(path: string, limitMs: number) {
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(silent()), limitMs);
  });
  try {
    return await Promise.race([readFile(path), late]);
  } finally {
    clearTimeout(timer);
  }
}

async function readFile(path: string): Promise<Uint8Array> {
  await checkPageRead(path);
  try {
    // A device never ends, and a pipe waits for its writer.
    if (!(await stat(path)).isFile()) throw codedError('EINVAL', path);
    // One byte more than allowed tells enough.
    const bytes = await buffer(createReadStream(path, { end: MOST_SETTINGS_BYTES }));
    if (bytes.length <= MOST_SETTINGS_BYTES) return new Uint8Array(bytes);
  } catch (cause) {
    throw new Error(unreadable(fileName(path), codeOf(cause)), { cause });
  }
  throw tooLarge();
}
