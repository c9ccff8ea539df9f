import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { isRecord, textOrNone } from '../../shared/json';
import { jsonFile } from '../jsonFile';
import { installedVersion } from '../programFile';
import { isNewer } from './versions';

/** In ms. Whoever starts the program later begins afresh. */
const VALID = 15 * 60_000;

/** How the program was when an update took its place: the installer only starts it. */
interface Former {
  /** It waited without a window. */
  isUnseen?: boolean;
  /** Paths of the documents that its user had open. */
  documents?: string[];
  /** The version that he has asked for, and that could not be installed. */
  missed?: string | undefined;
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
      const { at = 0, documents, version } = isRecord(mark) ? mark : {};
      const age = Date.now() - Number(at);
      if (!(age >= 0 && age < VALID)) return {};
      if (!Array.isArray(documents)) return { isUnseen: true };
      const wanted = textOrNone(version);
      return {
        documents: documents.filter(path => typeof path === 'string'),
        missed: wanted && isNewer(wanted, installedVersion) ? wanted : undefined,
      };
    },
  };
}
