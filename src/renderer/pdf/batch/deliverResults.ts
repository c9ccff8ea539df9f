import type { BatchOptions } from '../../../core/batch/options';
import { BATCH_OUTPUTS, outputName, pageFileName } from '../../../core/document/outputs';
import { fileName, folderOf, pathIn } from '../../../shared/fileName';
import type { Queue } from '../../../shared/queue';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { unlessAborted } from '../workers/unlessAborted';
import type { inListOrder } from './inListOrder';
import type { BatchFile, BatchTarget, ProducedFile } from './runBatch';

/** A write that has begun may end after a stop, unless its folder doesn't answer. */
const PATIENCE_MS = 5000;

export interface Delivered {
  /** Of the first file, and how many others there are. */
  name: string;
  location: string;
}

interface Delivery {
  target: BatchTarget;
  order: ReturnType<typeof inListOrder>;
  /** One question at a time. */
  ask: Queue;
  signal: AbortSignal;
  /** Files that no result replaces. */
  originals: readonly string[];
}

/** Brings what became of each file to where the user wants it. */
export async function deliverResults(
  { batch, chooseSavePath }: Pick<Platform, 'batch' | 'chooseSavePath'>,
  files: readonly BatchFile[],
  { output, overwrite }: BatchOptions,
  { target, order, ask, signal, originals }: Delivery,
) {
  const results = await batch.beginResults([...new Set(originals)]);
  const mail = new Map<number, ProducedFile[]>();
  const tooLate = new AbortController();
  signal.addEventListener('abort', () => setTimeout(() => tooLate.abort(signal.reason), PATIENCE_MS), { once: true });

  /** Folders that take no more files, with what the user is told. */
  const lost = new Map<string, string>();
  function checkFolder(folder: string) {
    const error = lost.get(folder);
    if (error) throw new Error(error);
  }

  function folderFor({ location }: BatchFile) {
    const folder = typeof target === 'object' ? target.folder : folderOf(location);
    if (!folder) throw new Error(t('aucun dossier de destination'));
    return folder;
  }

  const twins = findTwins(
    files.map(file => `${typeof target === 'object' || folderOf(file.location)} ${outputName(file.name, output)}`),
  );

  async function write(folder: string, name: string, bytes: Uint8Array, mayReplace = overwrite) {
    const written = await unlessAborted(tooLate.signal, results.write(folder, name, bytes, mayReplace));
    if ('name' in written) return written.name;
    if (written.isFolderLost) lost.set(folder, written.error);
    throw new Error(written.error);
  }

  async function writeWhereAsked(index: number, names: readonly string[], files: Blob[]): Promise<Delivered> {
    await unlessAborted(signal, order.whenItsTurn(index));
    const { label, extension } = BATCH_OUTPUTS[output];
    const filters = [{ name: t(label), extensions: [extension] }];
    const choosing = ask(() => (signal.aborted ? null : chooseSavePath(names[0] as string, filters)));
    const chosen = await unlessAborted(signal, choosing);
    if (chosen === null) throw new Error(t('non enregistré (Enregistrer sous annulé)'));
    const folder = folderOf(chosen);
    const written: string[] = [];
    for (const [rank, content] of files.entries()) {
      const bytes = new Uint8Array(await content.arrayBuffer());
      // The user has been asked whether the first may replace a file.
      written.push(
        await (rank ? write(folder, names[rank] as string, bytes) : write(folder, fileName(chosen), bytes, true)),
      );
    }
    return { name: named(written), location: pathIn(folder, written[0] as string) };
  }

  return {
    /** Fails where nothing can be written any more, before any work is done for it. */
    check(file: BatchFile) {
      if (target === 'sameFolder' || typeof target === 'object') checkFolder(folderFor(file));
    },

    /** `index` is that of the file in the list, from which the result has its place among the others. */
    async deliver(index: number, from: BatchFile, name: string, contents: Uint8Array[], rest: () => void) {
      const names = contents.map((_, rank) => pageFileName(name, rank + 1, contents.length));
      if (target === 'mail' || target === 'askEach') {
        const kept = contents.splice(0).map(asBlob);
        rest();
        if (target === 'askEach') return writeWhereAsked(index, names, kept);
        mail.set(
          index,
          kept.map((content, rank) => ({ name: names[rank] as string, content })),
        );
        return { name: named(names), location: '' };
      }
      // Of results that want the same name, the first of the list gets it.
      const twin = twins[index];
      if (twin !== undefined) await unlessAborted(signal, order.whenEnded(twin));
      const folder = folderFor(from);
      checkFolder(folder);
      const written: string[] = [];
      for (const [rank, bytes] of contents.entries()) written.push(await write(folder, names[rank] as string, bytes));
      return { name: named(written), location: pathIn(folder, written[0] as string) };
    },

    /** In the order of the list. */
    forMail: () => [...mail].sort(([a], [b]) => a - b).flatMap(([, produced]) => produced),
    end: results.end,
  };
}

export const asBlob = (bytes: Uint8Array) => new Blob([bytes as Uint8Array<ArrayBuffer>]);

const named = ([name = '', ...others]: readonly string[]) =>
  others.length ? t('{name} et {n} autre(s)', { name, n: others.length }) : name;

/** For each of the names, the place of the last one before that is the same. */
function findTwins(names: readonly string[]) {
  const last = new Map<string, number>();
  return names.map((name, index) => {
    const key = name.toLowerCase();
    const twin = last.get(key);
    last.set(key, index);
    return twin;
  });
}
