import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { jsonFile } from '../jsonFile';
import { flushPath } from './fileOps';
import type { Chunks } from './safeWrite';

/** Names the files that a rewrite in place may leave incomplete, each with its copy, so that the next start can offer it. */
export interface InterruptedRewrites {
  /** Before the copy is made. */
  add(target: string, backup: string): void;
  /** The copy is complete, and the file will now be rewritten. Fulfilled once this is on the disk. */
  begin(backup: string, content: Chunks): Promise<void>;
  /** The copy is of no more use. */
  remove(backup: string): void;
  /** The file is whole again: no copy is offered for it any more. */
  written(target: string): void;
}

/** As stored. */
export interface InterruptedRewrite {
  fichier: string;
  copie: string;
  /** Of the new content, once the rewrite has begun: a file that has it was written to the end. */
  empreinte?: string;
}

export function interruptedRewrites(profile: string) {
  const file = jsonFile(join(profile, 'reecritures-en-cours.json'));
  const list = () => [file.read()].flat().filter(isRewrite);

  function keep(wanted: (rewrite: InterruptedRewrite) => boolean) {
    const rewrites = list();
    const kept = rewrites.filter(wanted);
    if (kept.length === rewrites.length) return;
    try {
      file.write(kept);
    } catch {
      // The next start looks at the file again and finds it whole.
    }
  }

  return {
    list,
    add: (fichier, copie) => file.write([...list(), { fichier, copie }]),
    async begin(backup, content) {
      const empreinte = await fingerprint(content);
      file.write(list().map(rewrite => (rewrite.copie === backup ? { ...rewrite, empreinte } : rewrite)));
      await flushPath(file.path);
    },
    remove: backup => keep(({ copie }) => copie !== backup),
    written: target => keep(({ fichier }) => fichier !== target),
  } satisfies InterruptedRewrites & { list(): InterruptedRewrite[] };
}

function isRewrite(value: unknown): value is InterruptedRewrite {
  const { fichier, copie, empreinte = '' } = Object(value);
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
