import type { PlatformFile } from '../../../bridge/documents';
import { kindOfType } from '../../../core/creation/fileKinds';
import { fileKind } from '../../../core/creation/fileType';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import { createQueue } from '../../../shared/queue';
import { asPdf, MOST_DOCUMENTS, officeAsPdfs } from '../asPdf';
import { conversionStep } from '../creation/conversionStep';
import type { Conversions } from '../creation/convertToPdf';
import type { DocumentFile } from '../opening/source';
import { unlessAborted } from '../workers/unlessAborted';
import type { FileWatch } from './fileInWork';

/** Waits for its turn, kept by the browser on disk. */
type Converted = (Omit<DocumentFile, 'bytes'> & { content: Blob }) | Error;

/**
 * The files of a list as PDFs, each when it is asked for, once; it fails with a sentence for the user. Office documents are
 * converted some at a time, and the next ones while these are worked on. `read` gives the content of a file.
 */
export function filesAsPdfs(
  platform: Conversions,
  files: readonly { name: string }[],
  read: (index: number) => Promise<PlatformFile>,
  signal: AbortSignal,
) {
  const documents = [...files.keys()].filter(index => kindOfType(extensionOf(files[index]?.name ?? '')) === 'office');
  const groups = new Map<number, Promise<Converted[]>>();
  const inTurn = createQueue();

  function convertGroup(group: number) {
    const from = group * MOST_DOCUMENTS;
    const converting =
      groups.get(group) ??
      inTurn(() => convertTogether(platform, documents.slice(from, from + MOST_DOCUMENTS), read, signal));
    groups.set(group, converting);
    // Who asks for one of them hears of a failure.
    converting.catch(() => {});
    return converting;
  }

  async function takeDocument(place: number, onStep: FileWatch['onStep']) {
    const step = await conversionStep(platform, 'office');
    if (step) onStep(step);
    const group = Math.floor(place / MOST_DOCUMENTS);
    const converted = await unlessAborted(signal, convertGroup(group));
    void convertGroup(group + 1);
    const one = converted[place % MOST_DOCUMENTS];
    delete converted[place % MOST_DOCUMENTS];
    if (!one || one instanceof Error) throw one;
    const { content, ...file } = one;
    return { ...file, bytes: new Uint8Array(await content.arrayBuffer()) };
  }

  return async (index: number, { onStep }: Pick<FileWatch, 'onStep'>): Promise<DocumentFile> => {
    const place = documents.indexOf(index);
    if (place >= 0) return takeDocument(place, onStep);
    const file = await read(index);
    const step = await conversionStep(platform, fileKind(file));
    if (step) onStep(step);
    return asPdf(platform, file, signal);
  };
}

async function convertTogether(
  platform: Conversions,
  indexes: readonly number[],
  read: (index: number) => Promise<PlatformFile>,
  signal: AbortSignal,
) {
  signal.throwIfAborted();
  const failure = (error: unknown) => (error instanceof Error ? error : new Error(String(error)));
  const files: (PlatformFile | Error)[] = [];
  for (const index of indexes) files.push(await read(index).catch(failure));

  const documents = files.filter(
    (file): file is PlatformFile => !(file instanceof Error) && fileKind(file) === 'office',
  );
  const together = documents.length > 1 && (await platform.office.converter());
  const pdfs = together ? await officeAsPdfs(platform, documents, '', signal) : [];
  const converted: Converted[] = [];
  for (const file of files) {
    const made =
      file instanceof Error
        ? file
        : (pdfs[documents.indexOf(file)] ?? (await asPdf(platform, file, signal).catch(failure)));
    signal.throwIfAborted();
    converted.push(made instanceof Error ? made : kept(made));
  }
  return converted;
}

const kept = ({ bytes, ...file }: DocumentFile): Converted => ({
  ...file,
  content: new Blob([bytes as Uint8Array<ArrayBuffer>]),
});
