import { readFile } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';
import { fileName } from '../../../shared/fileName';
import { statHere } from '../../files/fileFacts';
import { unreadable } from '../../files/readPdf';

/** In ms. A server that has gone away may keep a file waiting for minutes. */
const PATIENCE = 60_000;

/** A file that a profile names. Fails with a sentence for the user. */
export async function readNamedFile(path: string): Promise<Uint8Array> {
  const late = new AbortController();
  try {
    return await Promise.race([
      read(path, late.signal),
      pause(PATIENCE, undefined, { signal: late.signal }).then(() => {
        throw coded('ETIMEDOUT');
      }),
    ]);
  } catch (cause) {
    throw new Error(unreadable(fileName(path), (cause as NodeJS.ErrnoException).code), { cause });
  } finally {
    late.abort();
  }
}

async function read(path: string, signal: AbortSignal) {
  const found = await statHere(path);
  // A device or a pipe may never end.
  if (!found.isFile()) throw coded('EINVAL');
  return readFile(path, { signal });
}

const coded = (code: string) => Object.assign(new Error(code), { code });
