import { createWriteStream } from 'node:fs';
import { open, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { renamePatiently } from '../files/renamePatiently';
import { t } from '../i18n';
import { askServer } from '../net/askServer';
import { codeOf } from '../saving/writeError';
import { unreachableText } from './askForUpdate';
import { notWritten } from './installerFiles';
import type { UpdateMemory } from './updateMemory';

/** In bytes. Whatever is longer is no installer, and must not fill the disk. */
const LONGEST = 1 << 30;
const PROGRESS_MS = 100;
/** An antivirus reads all of a new program. */
const SCAN_WAITS = [100, 500, 1000, 3000, 5000, 10_000];
/** While the disk is busy. */
const HELD_BYTES = 1 << 20;

interface Reception {
  url: string;
  file: string;
  signal: AbortSignal;
  /** In bytes; the total is 0 where the server doesn't tell it. */
  onProgress: (received: number, total: number) => void;
  memory: UpdateMemory;
}

/** The transfer stopped halfway: what has come stays, and the next one goes on from there. */
class BrokenOff extends Error {}

/** The file is in its place only once all of it is there. */
export async function receiveInstaller(reception: Reception) {
  const part = `${reception.file}.part`;
  try {
    await transfer(reception, part);
    if (!(await isWindowsProgram(part))) throw new Error(t('Le fichier reçu n’est pas un installeur valide.'));
    await renamePatiently(part, reception.file, SCAN_WAITS);
  } catch (error) {
    if (!(error instanceof BrokenOff)) await rm(part, { force: true });
    throw error;
  }
}

async function transfer({ url, signal, onProgress, memory }: Reception, part: string) {
  const { tag } = memory.read();
  const before = tag ? await sizeOf(part) : 0;
  let hasBegun = false;
  const answer = await askServer(url, {
    method: 'GET',
    headers: tag && before ? { Range: `bytes=${before}-`, 'If-Range': tag } : {},
    signal,
    async take(body, { status, headers }) {
      hasBegun = true;
      const goesOn = status === 206;
      const { etag, 'content-length': length } = headers;
      // A weak one does not promise the same bytes.
      if (!goesOn) memory.keep({ tag: etag?.startsWith('"') ? etag : undefined });
      const start = goesOn ? before : 0;
      const total = Number(length) ? start + Number(length) : 0;
      const pieces = counted(body, start, received => onProgress(received, total));
      const flags = goesOn ? 'a' : 'w';
      const place = createWriteStream(part, { flags, highWaterMark: HELD_BYTES });
      const closed = new Promise<void>(resolve => void place.once('close', resolve));
      // Windows neither removes nor renames what is still open.
      await pipeline(pieces, place).finally(() => closed);
    },
  }).catch(cause => {
    if (signal.aborted) throw new BrokenOff(signal.reason.message, { cause });
    // Only failures of the disk have a code.
    if (codeOf(cause) !== 'UNKNOWN') throw notWritten(dirname(part), cause);
    throw new BrokenOff(hasBegun ? interruptedText() : unreachableText(), { cause });
  });
  if (!hasBegun) {
    const { status } = answer;
    throw new Error(t('Téléchargement impossible : le serveur a répondu « {status} ».', { status }));
  }
}

async function* counted(body: AsyncIterable<Uint8Array>, start: number, tell: (received: number) => void) {
  let received = start;
  let told = performance.now();
  for await (const piece of body) {
    received += piece.length;
    // What has come bears no valid signature.
    if (received > LONGEST) return;
    yield piece;
    if (performance.now() - told < PROGRESS_MS) continue;
    told = performance.now();
    tell(received);
  }
  tell(received);
}

const interruptedText = () => t('Téléchargement interrompu. Vérifiez la connexion Internet, puis réessayez.');
export const sizeOf = (path: string) =>
  stat(path).then(
    ({ size }) => size,
    () => 0,
  );

/** By its first two bytes. */
export async function isWindowsProgram(path: string) {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(2), 0, 2, 0);
    return buffer.toString('latin1', 0, bytesRead) === 'MZ';
  } finally {
    await file.close();
  }
}
