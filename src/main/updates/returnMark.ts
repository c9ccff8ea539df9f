import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { isRecord } from '../../shared/json';
import { jsonFile } from '../jsonFile';

/** In ms. Whoever starts the program later begins afresh. */
const VALID = 15 * 60_000;

/** How the program was when an update took its place: the installer only starts it. */
interface Former {
  /** It waited without a window. */
  isUnseen: boolean;
  /** Paths of the documents that its user had open. */
  documents: string[];
}

/** By it a program that was replaced comes back as it was. */
export function returnMark(profile: string) {
  const file = jsonFile(join(profile, 'relance-arriere-plan.json'));
  return {
    /** Without documents it comes back unseen. */
    announce: (version: string, documents?: readonly string[]) => file.write({ at: Date.now(), version, documents }),
    /** Once. */
    take(): Former {
      const mark = file.read();
      if (mark !== undefined) rmSync(file.path, { force: true });
      const { at = 0, documents } = isRecord(mark) ? mark : {};
      const age = Date.now() - Number(at);
      if (!(age >= 0 && age < VALID)) return { isUnseen: false, documents: [] };
      if (!Array.isArray(documents)) return { isUnseen: true, documents: [] };
      return { isUnseen: false, documents: documents.filter(path => typeof path === 'string') };
    },
  };
}
