import type { PlatformFile } from '../../../bridge/documents';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { type Attached, openAttached } from './openAttached';
import type { BatchFile } from './runBatch';

type Reading = Pick<Platform, 'readFile'>;

/** What a file of a batch holds, whether it lies in a folder or in a portfolio. */
export async function readBatchFile(platform: Reading, file: BatchFile, signal?: AbortSignal): Promise<PlatformFile> {
  const reader = batchReader(platform, [file], signal);
  return reader.read(file).finally(reader.end);
}

/** Reads many files of a batch: a portfolio is opened once for all that are in it. */
export function batchReader({ readFile }: Reading, files: readonly BatchFile[], signal?: AbortSignal) {
  const portfolios = new Map<string, { opened: Promise<Attached>; left: number }>();

  function open(location: string) {
    const left = files.filter(file => file.inside !== undefined && file.location === location).length;
    const portfolio = { opened: readFile(location).then(({ bytes }) => openAttached(bytes, signal)), left };
    portfolios.set(location, portfolio);
    return portfolio;
  }
  async function close(location: string) {
    const portfolio = portfolios.get(location);
    portfolios.delete(location);
    // Whoever has asked for it knows of its failure.
    (await portfolio?.opened.catch(() => undefined))?.end();
  }

  return {
    async read({ name, location, inside }: BatchFile): Promise<PlatformFile> {
      if (inside === undefined) return readFile(location);
      const portfolio = portfolios.get(location) ?? open(location);
      try {
        const attached = await portfolio.opened;
        const found = (await attached.call('list')).find(({ path }) => path === inside);
        const bytes = found && (await attached.call('read', found.rank));
        if (!bytes) throw new Error(t('fichier absent du porte-documents'));
        return { name, bytes };
      } finally {
        if (--portfolio.left === 0) void close(location);
      }
    },
    end() {
      for (const location of portfolios.keys()) void close(location);
    },
  };
}

/** The PDFs that are attached to a file, whether it calls itself a portfolio or not. */
export async function portfolioBatchFiles(platform: Reading, location: string): Promise<BatchFile[]> {
  const { bytes } = await platform.readFile(location);
  const attached = await openAttached(bytes);
  try {
    const files = await attached.call('list').catch(cause => {
      throw new Error(
        t('Porte-documents protégé ou illisible : ouvrez-le dans l’éditeur pour en extraire les fichiers.'),
        { cause },
      );
    });
    const byPath = new Map(files.map(({ path, name }) => [path, name]));
    return Array.from(byPath, ([inside, name]) => ({ name, location, inside }));
  } finally {
    attached.end();
  }
}
