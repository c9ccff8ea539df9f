import { createHash } from 'node:crypto';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { jsonFile } from '../jsonFile';
import type { Chunks } from './safeWrite';

/** Names the files being rewritten in place, each with its copy, so that the next start can offer the copy. */
export interface InterruptedRewrites {
  /** On the disk once it is fulfilled. */
  add(target: string, backup: string, content: Chunks): Promise<void>;
  remove(backup: string): void;
}

/** As stored. */
export interface InterruptedRewrite {
  fichier: string;
  copie: string;
  /** Of the new content: a file that has it was written to the end. */
  empreinte: string;
}

export function interruptedRewrites(profile: string) {
  const file = jsonFile(join(profile, 'reecritures-en-cours.json'));
  const list = () => [file.read()].flat().filter(isRewrite);

  return {
    list,
    async add(fichier: string, copie: string, content: Chunks) {
      const empreinte = await fingerprint(content);
      file.write([...list(), { fichier, copie, empreinte }]);
      const written = await open(file.path, 'r+');
      await written.sync().finally(() => written.close());
    },
    remove(backup: string) {
      const rewrites = list();
      const left = rewrites.filter(({ copie }) => copie !== backup);
      if (left.length < rewrites.length) file.write(left);
    },
  };
}

function isRewrite(value: unknown): value is InterruptedRewrite {
  const { fichier, copie, empreinte } = Object(value);
  return [fichier, copie, empreinte].every(text => typeof text === 'string');
}

/** Takes the content piece by piece, and lets other work go on between two. */
export async function fingerprint(content: Iterable<Uint8Array> | AsyncIterable<Uint8Array>) {
  const hash = createHash('sha256');
  for await (const piece of content) {
    hash.update(piece);
    await setImmediate();
  }
  return hash.digest('hex');
}
