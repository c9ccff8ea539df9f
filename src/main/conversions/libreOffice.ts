import { open } from 'node:fs/promises';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { OfficeConversionOptions } from '../../bridge/officeOptions';
import { isProtected } from '../../core/office/isProtected';
import type { OfficeKind } from '../../core/office/officeKind';
import { groupBy } from '../../shared/groupBy';
import { t } from '../i18n';
import { missingPart } from './findPrograms';
import type { OfficeDocument } from './officeDocument';
import { createOfficeProfile, TO_NOWHERE } from './officeProfile';
import { runProgram, TooLong } from './runProgram';

/** For one run: its memory grows with them, and Windows takes no longer command line. */
const MOST_DOCUMENTS = 50;
const FILTERS: Readonly<Record<OfficeKind, string>> = {
  excel: 'calc_pdf_Export',
  powerpoint: 'impress_pdf_Export',
  word: 'writer_pdf_Export',
};

/** What LibreOffice makes of a document: a tagged PDF, with its bookmarks unless the page makes them. */
function libreOfficeTarget(kind: OfficeKind, { bookmarks, comments }: OfficeConversionOptions): string {
  const own = bookmarks === 'none' || (bookmarks === 'styles' && kind === 'word');
  const flag = (value: boolean) => ({ type: 'boolean', value: String(value) });
  const filter = { UseTaggedPDF: flag(true), ExportBookmarks: flag(!own), ExportNotes: flag(comments) };
  return `pdf:${FILTERS[kind]}:${JSON.stringify(filter)}`;
}

interface Run {
  target: string;
  /** Where the results go, each with its document's name. */
  folder: string;
  signal: AbortSignal;
  readAs?: string | undefined;
  goesOn?: () => Promise<boolean>;
}

export async function runLibreOffice(program: string, inputs: readonly string[], run: Run) {
  const { target, folder, readAs, ...watch } = run;
  const profile = await createOfficeProfile(dirname(inputs[0] as string), program);
  const args = [`-env:UserInstallation=${pathToFileURL(profile)}`, ...(readAs ? [`--infilter=${readAs}`] : [])];
  args.push('--headless', '--norestore', '--convert-to', target, '--outdir', folder, ...inputs);
  // What it puts aside of the documents goes with the folder.
  await runProgram(program, args, { ...watch, env: { ...TO_NOWHERE, TMPDIR: folder, TEMP: folder, TMP: folder } });
}

/**
 * Makes the PDF of each document, and tells of those that have none. Those with the same target share a run, whose start
 * takes longer than they do.
 */
export async function convertWithLibreOffice(
  program: string,
  documents: readonly OfficeDocument[],
  options: OfficeConversionOptions,
  signal: AbortSignal,
): Promise<Map<unknown, Error>> {
  const groups = groupBy(documents, ({ kind, readAs }) => `${kind} ${readAs}`);
  // All must have ended before their folder goes.
  const ended = await Promise.allSettled(
    Array.from(groups.values(), group =>
      convertGroup(program, group, libreOfficeTarget((group[0] as OfficeDocument).kind, options), signal),
    ),
  );
  return new Map(
    ended.flatMap(end => {
      if (end.status === 'rejected') throw end.reason;
      return end.value;
    }),
  );
}

async function convertGroup(
  program: string,
  documents: readonly OfficeDocument[],
  target: string,
  signal: AbortSignal,
) {
  const convert = (some: readonly OfficeDocument[], how: string) => {
    const [{ readAs, pdf }] = some as [OfficeDocument];
    let done = 0;
    /** Many documents need more time than one. */
    const goesOn = async () => {
      const before = done;
      done = some.length - (await missingOf(some)).length;
      return done > before;
    };
    return runLibreOffice(
      program,
      some.map(({ input }) => input),
      { target: how, folder: dirname(pdf), readAs, signal, goesOn },
    );
  };

  /** Of a document that was passed over, or at which the program stopped: undefined once it has a PDF. */
  async function failureOf(document: OfficeDocument, isStuck: boolean) {
    const { name, kind, bytes } = document;
    if (await isProtected(bytes)) return protectedDocument(name);
    const part = await missingPart(program, kind);
    if (part) return new Error(t('« {name} » demande {part}, qui n’est pas installé sur ce poste.', { name, part }));
    if (isStuck) return new Error(t('La conversion de « {name} » ne finissait pas : elle a été arrêtée.', { name }));
    // Some versions refuse the options for a PDF.
    const cause = await convert([document], 'pdf').catch(error => error);
    signal.throwIfAborted();
    return cause || (await missingOf([document])).length ? notConverted(name, cause) : undefined;
  }

  const failures: [OfficeDocument, Error][] = [];
  let left = documents;
  while (left.length) {
    const some = left.slice(0, MOST_DOCUMENTS);
    // Whether all are there says more than how it ended.
    const end = await convert(some, target).catch(error => error);
    signal.throwIfAborted();
    const [first, ...others] = await missingOf(some);
    const failure = first && (await failureOf(first, end instanceof TooLong));
    if (failure) failures.push([first, failure]);
    left = [...others, ...left.slice(some.length)];
  }
  return failures;
}

export const notConverted = (name: string, cause?: unknown) =>
  new Error(t("La conversion de « {name} » n'a pas produit de PDF.", { name }), { cause });

export const protectedDocument = (name: string) =>
  new Error(
    t(
      '« {name} » est protégé par un mot de passe : ouvrez-le dans son programme, enregistrez-en une copie sans mot de passe et convertissez celle-ci.',
      { name },
    ),
  );

/** The documents without a whole PDF. */
async function missingOf(documents: readonly OfficeDocument[]) {
  const whole = await Promise.all(documents.map(({ pdf }) => endsWell(pdf)));
  return documents.filter((_, index) => !whole[index]);
}

const TAIL = 1024;

/** A program that was ended can leave half a file. */
async function endsWell(pdf: string) {
  const file = await open(pdf).catch(() => undefined);
  if (!file) return false;
  try {
    const { size } = await file.stat();
    const { buffer } = await file.read({ buffer: Buffer.alloc(TAIL), position: Math.max(0, size - TAIL) });
    return buffer.includes('%%EOF');
  } finally {
    await file.close();
  }
}
