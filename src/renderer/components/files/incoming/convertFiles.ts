import type { PlatformFile } from '../../../../bridge/documents';
import { type FileKind, kindOfType } from '../../../../core/creation/fileKinds';
import { fileKind } from '../../../../core/creation/fileType';
import { extensionOf } from '../../../../core/document/canOpenAttachment';
import { isNamedPdf } from '../../../../shared/fileName';
import { someNames } from '../../../../shared/someNames';
import { t } from '../../../i18n';
import { asPdf, createdFile, MOST_DOCUMENTS, officeAsPdfs } from '../../../pdf/asPdf';
import { type Conversions, isCutPicture } from '../../../pdf/creation/convertToPdf';
import { imageFilesToPdf } from '../../../pdf/creation/images';
import { cutNote } from '../../../pdf/creation/lostParts';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { DocumentFile } from '../../../pdf/opening/source';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import type { FileReference } from '../../../platform/batch';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { CancelledError } from '../../../window/runner';
import { askConfirm } from '../../kit/dialogs/prompts';
import { factsInWorker } from './factsInWorker';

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

/** Reads the files one after the other: many at once would leave the page no time for anything else. */
export async function readAll(app: AppWindow, files: readonly FileToConvert[]) {
  const read: PlatformFile[] = [];
  for (const file of files) read.push(await readToConvert(app, file));
  return read;
}

/** The sentence of an error says which file is none, and why. */
type Converted = DocumentFile | Error;

/**
 * Makes PDFs of files, and tells of each which file it was. With `joined`, pictures that follow each other become pages of
 * one. A file that fails keeps no other back; the user's cancel ends all of it, wherever the work stands.
 */
export async function* convertEach(
  app: ActionWindow,
  files: readonly FileToConvert[],
  joined = false,
): AsyncGenerator<[index: number, converted: Converted]> {
  const label = labelOf(files);
  let done = 0;
  for (const batch of batchesOf(files, joined)) {
    const wanted = batch.flatMap(index => files[index] ?? []);
    app.track(label)(done, files.length);
    const converted = await convertOrSplit(app, wanted, read => convertTogether(app.platform, read, app.signal));
    for (const [at, one] of converted.entries()) yield [batch[at] ?? 0, one];
    done += batch.length;
  }
}

/** What is converted together fails together: then each file is tried alone. */
export async function convertOrSplit(
  app: ActionWindow,
  files: readonly FileToConvert[],
  convert: (read: readonly PlatformFile[]) => Promise<Converted[]>,
): Promise<Converted[]> {
  const { signal } = app;
  try {
    return await unlessAborted(signal, readAll(app, files).then(convert));
  } catch (error) {
    signal.throwIfAborted();
    if (files.length === 1) return [new Error(describeLoadError(error), { cause: error })];
    const converted: Converted[] = [];
    for (const file of files) converted.push(...(await convertOrSplit(app, [file], convert)));
    return converted;
  }
}

function labelOf([first, second]: readonly FileToConvert[]) {
  if (second) return t('Conversion des fichiers');
  const { name = '' } = first ?? {};
  return kindOfType(extensionOf(name)) === 'office'
    ? () => t('Conversion de « {name} »… (jusqu’à une minute par document)', { name })
    : () => t('Conversion de « {name} »…', { name });
}

export interface Conversion {
  /** In the order of the files. */
  pdfs: DocumentFile[];
  failures: ReadonlyMap<FileToConvert, Error>;
}

/** Fails when there is no PDF at all. */
export function conversionOf(files: readonly FileToConvert[], converted: readonly Converted[]): Conversion {
  const pdfs: DocumentFile[] = [];
  const failures = new Map<FileToConvert, Error>();
  // Of several pictures that became one PDF, only the first has an entry.
  converted.forEach((one, index) => {
    if (one instanceof Error) failures.set(files[index] as FileToConvert, one);
    else pdfs.push(one);
  });
  if (pdfs.length === 0 && failures.size > 0) throw new Error(sentencesOf(failures).join(' — '));
  return { pdfs, failures };
}

const sentencesOf = (failures: Conversion['failures']) => Array.from(failures.values(), ({ message }) => message);

export async function convertAll(app: ActionWindow, files: readonly FileToConvert[], joined: boolean) {
  const converted: Converted[] = [];
  const reader = joined && files.some(isNamedPdf) ? factsInWorker() : undefined;
  try {
    for await (const [index, one] of convertEach(app, files, joined))
      converted[index] =
        reader && isNamedPdf(files[index] as FileToConvert)
          ? await unlessAborted(app.signal, unlessDamaged(one, reader))
          : one;
  } finally {
    reader?.end();
  }
  return conversionOf(files, converted);
}

/** A PDF that can't be read opens nowhere, but it would keep those back with which it is joined. */
async function unlessDamaged(pdf: Converted, reader: ReturnType<typeof factsInWorker>): Promise<Converted> {
  const { damage } = pdf instanceof Error ? {} : await reader.read(pdf);
  if (!damage) return pdf;
  return new Error(t('« {name} » ne peut pas être ouvert : {error}', { name: pdf.name, error: damage }));
}

/** Empty when all are there. */
export const missingParts = (pdfs: readonly DocumentFile[]) =>
  pdfs
    .flatMap(({ name, lostPictures: n, leftOut, isCut }) => {
      if (isCut) return t('« {name} » : {error}', { name, error: cutNote() });
      if (n)
        return t(
          '« {name} » : {n} {n|image manquante, endommagée|images manquantes, endommagées} ou au format JPEG XR, qui ne peut pas être repris.',
          { name, n },
        );
      if (!leftOut?.length) return [];
      return t(
        '« {name} » : il manque {n} {n|fichier|fichiers} que la page utilise ({names}). Pour {n|l’avoir|les avoir} aussi, ouvrez-la dans votre navigateur, enregistrez-la comme page web complète, et convertissez celle-ci.',
        { name, n: leftOut.length, names: someNames(leftOut) },
      );
    })
    .join('\n');

/** Nobody takes a part for the whole: the user says whether the others go without those that failed. */
export async function agreedPdfs({ pdfs, failures }: Conversion) {
  const question = {
    title: t('{n} {n|fichier non converti|fichiers non convertis}', { n: failures.size }),
    message: sentencesOf(failures).join('\n'),
    confirm: t('Continuer avec les autres'),
    loses: true,
  };
  if (failures.size > 0 && !(await askConfirm(question))) throw new CancelledError();
  const message = missingParts(pdfs);
  const asked = { title: t('Contenu manquant'), message, confirm: t('Continuer') };
  if (message && !(await askConfirm(asked))) throw new CancelledError();
  return pdfs;
}

/** Makes PDFs of all files, in their order, for what is read or sent as a whole. */
export const convertFiles = async (app: ActionWindow, files: readonly FileToConvert[], joined = false) =>
  agreedPdfs(await convertAll(app, files, joined));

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
): Promise<Converted[]> {
  const areAll = (kind: FileKind) => files.length > 1 && files.every(file => fileKind(file) === kind);
  if (areAll('image')) {
    const isCut = files.some(({ bytes }) => isCutPicture(bytes));
    return [{ ...createdFile('Images', await imageFilesToPdf(files, 'a4', signal), files[0]?.location), isCut }];
  }
  if (areAll('office') && (await platform.office.converter())) return officeAsPdfs(platform, files, '', signal);
  const pdfs: DocumentFile[] = [];
  for (const file of files) pdfs.push(await asPdf(platform, file, signal));
  return pdfs;
}
