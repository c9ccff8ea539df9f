import { readFile, writeFile } from 'node:fs/promises';
import type { OfficeConversionOptions } from '../../bridge/officeOptions';
import { isRecord } from '../../shared/json';
import { t } from '../i18n';
import { note } from '../journal/journal';
import { toolResult } from '../tools/toolAnswer';
import { ToolError, toolUserError } from '../tools/toolError';
import type { OfficeRun } from './convertOffice';
import type { OfficeDocument } from './officeDocument';
import { LONGEST_RUN } from './runProgram';

/** Whether Word can be driven by other programs. */
export async function hasMicrosoftOffice() {
  const { registryText } = await import('../system/windows/registryText');
  return registryText('classes', 'Word.Application\\CLSID').error === 0;
}

/** In ms. Word that has not come up by then may wait for an answer that nobody can give. */
const LONGEST_START = 20_000;

/**
 * Runs one of the helper program's Office commands. It is not ended before it says that Office will end with it: one that
 * was just starting would stay, unseen.
 */
export async function microsoftOffice(
  { runTool, signal }: OfficeRun,
  command: 'office-pdf' | 'office-ancien',
  args: string[],
) {
  signal.throwIfAborted();
  const stopping = new AbortController();
  const end = () => stopping.abort(signal.reason);
  let mayEnd = false;
  let timer: NodeJS.Timeout | undefined;
  const stop = () => {
    if (mayEnd) end();
    else timer = setTimeout(end, LONGEST_START);
  };
  const onSignal = () => {
    mayEnd = true;
    if (signal.aborted) end();
  };
  signal.addEventListener('abort', stop);
  try {
    return toolResult(await runTool(command, args, { timeout: LONGEST_RUN, signal: stopping.signal, onSignal }));
  } catch (error) {
    if (!(error instanceof ToolError) || error.reason !== 'absent') throw toolUserError(error);
    throw new Error(
      t(
        'Ostrel PDF n’a pas accès à Microsoft Office sur ce poste. Installez LibreOffice, ou enregistrez le document en PDF depuis Office.',
      ),
      { cause: error },
    );
  } finally {
    clearTimeout(timer);
    signal.removeEventListener('abort', stop);
  }
}

/** Makes the PDF of a document, and a .docx copy of it when a path for it is given. */
export async function convertWithMicrosoft(
  run: OfficeRun,
  { kind, input, pdf }: OfficeDocument,
  { bookmarks, comments, styles }: OfficeConversionOptions,
  copy: string | undefined,
) {
  const isStyled = kind === 'word' && bookmarks === 'styles' && !!styles?.length;
  const mode = bookmarks === 'none' || isStyled ? 0 : bookmarks === 'wordBookmarks' ? 2 : 1;
  const args = ['--entree', input, '--sortie', pdf, '--type', kind];
  args.push('--commentaires', comments ? '1' : '0', '--signets', `${mode}`, ...(copy ? ['--docx', copy] : []));
  const answer = await microsoftOffice(run, 'office-pdf', args);
  if (bookmarks === 'none') return;
  // The PDF is there, and good without them.
  await addBookmarks(pdf, answer).catch(({ message }) => note('AVERT', 'conversion', `sans signets : ${message}`));
}

/** The program writes the bookmarks of a text itself, and tells of slides and sheets. */
async function addBookmarks(pdf: string, { slides, sheets }: Record<string, unknown>) {
  // No start should have to load the PDF library.
  const { addPageOutline, sheetEntries } = await import('../../core/links/addPageOutline');
  const counted = listOf(sheets).flatMap(sheetOf);
  const entries = slides === undefined ? sheetEntries(counted) : listOf(slides).map(slideEntry);
  if (!entries.length) return;
  const bytes = await readFile(pdf);
  // Comments that follow a sheet or a slide are pages too, which Office does not count.
  const total = slides === undefined ? counted.reduce((sum, { pages }) => sum + pages, 0) : entries.length;
  const marked = await addPageOutline(bytes, entries, total);
  if (marked !== bytes) await writeFile(pdf, marked);
}

/** What lists of one become on their way through the program. */
const listOf = (value: unknown): unknown[] => (value === undefined ? [] : Array.isArray(value) ? value : [value]);

function slideEntry(title: unknown, index: number) {
  const words = typeof title === 'string' ? title.replace(/\s+/g, ' ').trim() : '';
  return { title: `${index + 1}. ${words || `Diapositive ${index + 1}`}`, page: index };
}

function sheetOf(sheet: unknown) {
  const { name, pages } = isRecord(sheet) ? sheet : {};
  return typeof name === 'string' ? { name, pages: Number(pages) || 0 } : [];
}
