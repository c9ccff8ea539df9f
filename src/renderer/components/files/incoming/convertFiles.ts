import type { PlatformFile } from '../../../../bridge/documents';
import { extensionOf } from '../../../../core/attachments/canOpenAttachment';
import { type FileKind, kindOfType } from '../../../../core/creation/fileKinds';
import { fileKind } from '../../../../core/creation/fileType';
import { t } from '../../../i18n';
import { asPdf, createdFile } from '../../../pdf/asPdf';
import { type Conversions, officeToPdfs } from '../../../pdf/creation/convertToPdf';
import { imageFilesToPdf } from '../../../pdf/creation/images';
import type { DocumentFile } from '../../../pdf/opening/source';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import type { FileReference } from '../../../platform/batch';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';

const MOST_DOCUMENTS = 10;
const MOST_PICTURES = 100;

/** In hand, or read when its turn comes: of a dropped file the browser has the content sooner than the core. */
export type FileToConvert = PlatformFile | (FileReference & { dropped?: File });

async function readToConvert({ platform }: AppWindow, file: FileToConvert): Promise<PlatformFile> {
  if ('bytes' in file) return file;
  const { name, location, dropped } = file;
  const content = await dropped?.arrayBuffer().catch(() => undefined);
  // The core says what is wrong with one that can't be read.
  return content ? { name, location, bytes: new Uint8Array(content) } : platform.readFile(location);
}

/** One after the other: many at once would leave the page no time for anything else. */
export async function readAll(app: AppWindow, files: readonly FileToConvert[]) {
  const read: PlatformFile[] = [];
  for (const file of files) read.push(await readToConvert(app, file));
  return read;
}

/**
 * Makes PDFs of files, and tells of each which file it was. With `joined`, pictures that follow each other become pages of
 * one. The first file that fails ends all of it, and so does the user's cancel, wherever the work stands.
 */
export async function* convertEach(
  app: ActionWindow,
  files: readonly FileToConvert[],
  joined = false,
): AsyncGenerator<[index: number, pdf: DocumentFile]> {
  const { platform, signal } = app;
  const label = labelOf(files);
  let done = 0;
  for (const batch of batchesOf(files, joined)) {
    const wanted = batch.flatMap(index => files[index] ?? []);
    app.track(label)(done, files.length);
    const work = readAll(app, wanted).then(files => convertTogether(platform, files, signal));
    for (const [at, pdf] of (await unlessAborted(signal, work)).entries()) yield [batch[at] ?? 0, pdf];
    done += batch.length;
  }
}

function labelOf([first, second]: readonly FileToConvert[]) {
  if (second) return t('Conversion des fichiers');
  const { name = '' } = first ?? {};
  return kindOfType(extensionOf(name)) === 'office'
    ? () => t('Conversion de « {name} »… (jusqu’à une minute par document)', { name })
    : () => t('Conversion de « {name} »…', { name });
}

/** All of them, in the order of the files. */
export async function convertFiles(app: ActionWindow, files: readonly FileToConvert[], joined = false) {
  const made: [index: number, pdf: DocumentFile][] = [];
  for await (const pdf of convertEach(app, files, joined)) made.push(pdf);
  return made.sort(([a], [b]) => a - b).map(([, pdf]) => pdf);
}

/** What is converted in one go, by its places among the files: the start of a program or worker takes longer than most. */
function batchesOf(files: readonly FileToConvert[], joined: boolean) {
  const batches: number[][] = [];
  const latest = new Map<FileKind | undefined, number[]>();
  for (const [index, { name }] of files.entries()) {
    const kind = kindOfType(extensionOf(name));
    const most = kind === 'office' ? MOST_DOCUMENTS : kind === 'image' && joined ? MOST_PICTURES : 1;
    // Documents find each other wherever they are. Pictures between which something stands don't become one PDF.
    if (kind !== 'image') latest.delete('image');
    let batch = latest.get(kind) ?? [];
    if (batch.length === 0 || batch.length >= most) {
      batch = [];
      batches.push(batch);
      latest.set(kind, batch);
    }
    batch.push(index);
  }
  return batches;
}

async function convertTogether(
  platform: Conversions,
  files: readonly PlatformFile[],
  signal: AbortSignal,
): Promise<DocumentFile[]> {
  const areAll = (kind: FileKind) => files.length > 1 && files.every(file => fileKind(file) === kind);
  if (areAll('image')) return [createdFile('Images', await imageFilesToPdf(files, 'a4', signal), files[0]?.location)];
  if (areAll('office') && (await platform.office.converter())) {
    const converted = await officeToPdfs(platform, files, '', signal);
    return files.flatMap(({ name, location }, at) => createdFile(name, converted[at] as Uint8Array, location));
  }
  const pdfs: DocumentFile[] = [];
  for (const file of files) pdfs.push(await asPdf(platform, file, signal));
  return pdfs;
}
