import { activeCommands } from '../../../core/batch/activeCommands';
import type { BuildCommand } from '../../../core/batch/batchCommands';
import { type FileOptions, scanPrepActive } from '../../../core/batch/options';
import { EMPTY_PASS, passesOf, withRoomFirst } from '../../../core/batch/passes';
import type { Platform } from '../../platform/platform';
import { readAuthor } from '../../state/comments/author';
import { buildPassInWorker } from './buildPassInWorker';
import type { FileInWork, ProcessWatch } from './fileInWork';
import type { PageWishes } from './readFilePages';
import { remakePages } from './remakePages';

/** A file that has gone through all passes of some options. */
export interface BuiltInPasses {
  file: FileInWork;
  pageCount: number;
  notes: string[];
  /** See `BatchResult`. */
  missing: string[];
}

/** As many builds as the order of the operations takes. Unless it is the end, the file stays open and has no standard. */
export async function buildInPasses(
  platform: Platform,
  given: FileInWork,
  options: FileOptions,
  watch: ProcessWatch,
  isEnd = true,
): Promise<BuiltInPasses> {
  const { output, scanPrep, ocr, redact } = options;
  const active = activeCommands(options);
  const isPrepared = scanPrepActive(scanPrep);
  const planned = passesOf(options.order, active, output === 'pdfimage' || output === 'mrc' ? output : undefined);
  const passes = options.shrink ? withRoomFirst(planned, isPrepared) : planned;
  // The pages of a file are made anew once it is open.
  if (passes[0]?.kind === 'pictures') passes.unshift(EMPTY_PASS);

  const worked: BuiltInPasses = { file: given, pageCount: 0, notes: [], missing: [] };
  for (const [index, pass] of passes.entries()) {
    const { file, notes } = worked;
    if (pass.kind === 'pictures') {
      const { bytes, note } = await remakePages(file.bytes, output as 'pdfimage' | 'mrc', watch);
      worked.file = { ...file, bytes };
      notes.push(note);
      continue;
    }
    const has = (command: BuildCommand) => pass.pageCommands.includes(command);
    const wishes: Omit<PageWishes, 'toPdf'> = {
      ...(index === 0 && isPrepared && { scanPrep }),
      // Only who reads a scan knows which way up it is.
      ...((has('ocr') || (index === 0 && scanPrep?.orient)) && { language: ocr }),
      ...(has('redact') && { redact }),
    };
    const built = await buildPassInWorker(
      file,
      {
        options: { ...options, web: !!options.web && !options.signature },
        pass,
        isLast: isEnd && index === passes.length - 1,
        shrinks: !!options.shrink && has('headerFooter'),
        ...(has('stamp') && { author: await readAuthor(platform) }),
      },
      watch,
      Object.keys(wishes).length ? { ...wishes, toPdf: true } : undefined,
    );
    if (!built) continue;
    const { bytes, security, pageCount, removedTexts } = built;
    const isDecorated = file.isDecorated || has('headerFooter') || has('watermark');
    worked.file = { name: file.name, bytes, security, isDecorated, removedTexts };
    worked.pageCount = pageCount;
    notes.push(...built.notes);
    worked.missing.push(...built.missing);
  }
  return worked;
}
