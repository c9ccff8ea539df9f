import { type FileKind, kindOfType } from '../../../core/creation/fileKinds';
import { fileType } from '../../../core/creation/fileType';
import { decodeText } from '../../../core/document/readText';
import type { PdfALevel } from '../../../core/metadata/standard';
import { isCutShort } from '../../../core/pdf/file/lacksEnd';
import { findWord } from '../../../core/pdf/strings';
import { needsWeb } from '../../../core/watchFolder/needsWeb';
import { t } from '../../i18n';
import type { FileReference } from '../../platform/batch';
import type { Platform } from '../../platform/platform';
import { createdFile } from '../asPdf';
import type { FileWatch } from '../batch/fileInWork';
import { conversionStep } from '../creation/conversionStep';
import { type Conversions, convertToPdf, type MadePdf } from '../creation/convertToPdf';
import { lostParts } from '../creation/lostParts';
import type { DocumentFile } from '../opening/source';
import type { OfficeAhead } from './officeAhead';
import { readWhole } from './readWhole';
import { MINUTE, transferTime, withinTime } from './withinTime';

export interface ArrivedPdf {
  name: string;
  bytes: Uint8Array;
  /** Of another file. */
  isMade: boolean;
  /** To be an archive of this level, unless the settings say otherwise. */
  archive?: PdfALevel | undefined;
  /** How many files of a mail are attached to it. */
  attached?: number | undefined;
  /** What it lacks of the file, for the user. */
  missing: string[];
}

/** Where readers look for it, in bytes. */
const LATEST_HEADER = 1024;

/** Programs of others have shorter limits in the core, for each document and each attachment of a mail. */
const LONGEST: Readonly<Partial<Record<FileKind, number>>> = { mail: 60 * MINUTE, office: 60 * MINUTE };

/** A file that has arrived as a PDF, whole. One that is a PDF stays as it is. */
export async function arrivedPdf(
  platform: Platform,
  reference: FileReference,
  { office, ...watch }: FileWatch & { office?: OfficeAhead },
): Promise<ArrivedPdf> {
  const convert = <Result>(kind: FileKind | undefined, work: (watch: FileWatch) => Promise<Result>) => {
    const tooLong = () => t('la conversion en PDF ne finit pas : elle a été arrêtée');
    return withinTime(watch, LONGEST[kind ?? 'office'] ?? 10 * MINUTE, tooLong, work);
  };

  const ahead = office && (await convert('office', ({ signal }) => office(reference, signal)));
  if (ahead) return made(ahead);

  watch.onStep(t('Lecture…'));
  const [facts] = await inTransfer(watch, 0, () => platform.fileInfo([reference.location]));
  const file = await inTransfer(watch, facts?.size ?? 0, () => readWhole(platform, reference));
  if (file.bytes.length === 0) throw new Error(t('le fichier est vide'));
  const kind = kindOfType(fileType(file));
  if (kind === 'pdf') {
    // The engine would still find pages in it, and other programs none in its copy.
    if (findWord(file.bytes.subarray(0, LATEST_HEADER), '%PDF') >= 0 && isCutShort(file.bytes))
      throw new Error(t('le fichier est incomplet : sa fin manque'));
    return { name: createdFile(file.name, file.bytes).name, bytes: file.bytes, isMade: false, missing: [] };
  }
  return convert(kind, async ({ signal, onStep }) => {
    const step = await conversionStep(platform, kind);
    if (step) onStep(step);
    const pdf = made({
      ...createdFile(file.name, file.bytes),
      ...(await convertToPdf(unseen(platform), file, signal)),
    });
    if (kind === 'web' && needsWeb(decodeText(file.bytes) ?? ''))
      pdf.missing.push(t('ce que la page prend sur le Web n’est pas chargé'));
    return pdf;
  });
}

/** Web pages may come from anybody, and nobody looks at them before they are converted. */
const unseen = ({ web, office, postscriptToPdf }: Platform): Conversions => ({
  office,
  postscriptToPdf,
  web: {
    ...web,
    toPdf: (source, ...others) => web.toPdf(source.kind === 'file' ? { ...source, isUnseen: true } : source, ...others),
  },
});

const inTransfer = <Result>(watch: FileWatch, size: number, work: () => Promise<Result>) =>
  withinTime(watch, transferTime(size), () => t('son dossier ne répond plus'), work);

const made = ({ name, bytes, archive, attached, ...lost }: DocumentFile & MadePdf): ArrivedPdf => ({
  name,
  bytes,
  archive,
  attached,
  isMade: true,
  missing: lostParts(lost),
});
