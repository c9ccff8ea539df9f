import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import type { ReceivedSheet } from '../../bridge/printing';
import { allOff } from '../../shared/signal';
import { privateFolder } from '../files/privateFolder';
import { workFolders } from '../files/workFolders';
import { t } from '../i18n';
import { note } from '../journal/journal';
import { freeArrays } from '../largeArrays';
import { writeErrorMessage } from '../saving/documentWrite';
import { writeError } from '../saving/writeError';
import { documentQueue } from '../saving/writeQueue';
import { onPageLost } from '../shell/onPageLost';
import type { View } from '../shell/shell';
import { manifest, type SheetFile } from './manifest';

const PRINTS = 'impression';

interface Print {
  owner: View;
  folder: string;
  sheets: SheetFile[];
  release(): void;
}

/**
 * The sheets that pages are drawing, each print in a folder of its own that only this user reads. They go to the disk
 * one by one: hundreds of them would not fit in memory.
 *
 * `onCrash`: the page of a print has crashed, and its user still waits for the paper.
 */
export function createSheetFolders(onCrash: () => void) {
  const prints = new Map<string, Print>();

  function printOf(page: View, token: string) {
    const print = prints.get(token);
    if (print?.owner !== page) throw new Error(t('Impression interrompue : recommencez.'));
    return print;
  }
  function forget(token: string) {
    const print = prints.get(token);
    print?.release();
    prints.delete(token);
    return print;
  }
  const drop = async (token: string) => {
    const print = forget(token);
    if (print) await documentQueue.run(print.folder, () => folders.remove(print.folder));
  };

  return {
    /** The page still draws sheets, which are lost when it closes. */
    isWaitingFor: (page: View) => [...prints.values()].some(({ owner }) => owner === page),

    async begin(owner: View): Promise<string> {
      const token = randomUUID();
      const folder = join(await privateFolder(join(tmpdir(), 'Ostrel PDF')), PRINTS, token);
      folders.add(folder);
      await writing(folder, () => mkdir(folder, { recursive: true }));

      const lose = () => {
        note('AVERT', 'impression', 'abandonnée : la page qui préparait les feuilles n’est plus là');
        void drop(token);
      };
      const release = allOff(owner.onGone(onCrash), onPageLost(owner, lose));
      prints.set(token, { owner, folder, sheets: [], release });
      return token;
    },

    async add(page: View, token: string, { bytes, jpeg, ...sheet }: ReceivedSheet) {
      const { folder, sheets } = printOf(page, token);
      if (!(bytes instanceof Uint8Array)) throw new Error(t('Impression interrompue : recommencez.'));
      const number = String(sheets.length + 1).padStart(4, '0');
      const file = join(folder, `page-${number}.${jpeg ? 'jpg' : 'png'}`);
      sheets.push({ file, ...sheet });
      await documentQueue.run(folder, () => writing(file, () => writeFile(file, bytes)));
      freeArrays([bytes]);
    },

    drop: (page: View, token: string) => (prints.get(token)?.owner === page ? drop(token) : undefined),

    /** Hands over the path of the list of all sheets, which are there until `use` ends. The page may go meanwhile. */
    async use<Result>(page: View, token: string, use: (manifest: string, sheets: number) => Promise<Result>) {
      const { folder, sheets } = printOf(page, token);
      forget(token);
      return documentQueue.run(folder, async () => {
        try {
          const list = join(folder, 'pages.txt');
          await writing(list, () => writeFile(list, manifest(sheets)));
          return await use(list, sheets.length);
        } finally {
          await folders.remove(folder);
        }
      });
    },
  };
}

/** A write whose failure is a sentence for the user. */
async function writing(path: string, write: () => Promise<unknown>) {
  try {
    await write();
  } catch (cause) {
    throw new Error(writeErrorMessage(writeError(cause, path, { stage: 'write' }), path), { cause });
  }
}

const isOwnFolder = (path: string) => /^[\da-f-]{36}$/.test(basename(path)) && basename(dirname(path)) === PRINTS;

const folders = workFolders('impressions-en-cours', isOwnFolder);

/** Removes the sheets that an abrupt end of the program has left. */
export const removeInterruptedPrints = folders.removeLeft;
