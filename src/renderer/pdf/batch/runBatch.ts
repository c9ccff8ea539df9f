import type { BatchOptions } from '../../../core/batch/options';
import { type BatchRange, batchRangeEmpty } from '../../../core/batch/range';
import { batesFileName } from '../../../core/bates/batesFileName';
import { isConversion, isPdfOutput, outputName } from '../../../core/document/outputs';
import { isCutShort } from '../../../core/pdf/file/lacksEnd';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { PROTECTED_NOTICE } from '../../state/document/protection';
import { lostParts } from '../creation/lostParts';
import { createPauses } from '../drawing/inTurn';
import { describeLoadError } from '../opening/describeLoadError';
import { encryptionOf } from '../opening/readSource';
import { createRoom } from '../workers/createRoom';
import { unlessAborted } from '../workers/unlessAborted';
import { workersFor } from '../workers/workersFor';
import { type CombinedPart, combineResults, withoutFinishing } from './combineResults';
import { finalPdf } from './convertToFiles';
import { asBlob, deliverResults } from './deliverResults';
import type { FileInWork, ProcessWatch } from './fileInWork';
import { filesAsPdfs } from './filesAsPdfs';
import { inListOrder } from './inListOrder';
import { numberInOrder } from './numberInOrder';
import { numberPortfolio } from './numberPortfolio';
import { type BatchResult, processPdf, selectedPages } from './processPdf';
import { batchReader } from './readBatchFile';
import { LockedError, withPassword } from './withPassword';

export interface BatchFile {
  name: string;
  /** Its path, or that of the portfolio in which it is. */
  location: string;
  /** The name that it has there. */
  inside?: string;
  /** All pages without it. */
  range?: BatchRange;
  /** A PDF among others that become one: nothing is to be done to it, and it keeps its signatures. */
  isKept?: boolean;
}

export type BatchFileStatus =
  | { state: 'running'; detail: string }
  | {
      state: 'done';
      /** Of what was written, and how many others. */
      name: string;
      note: string;
      /** The part of the note for which the result has to be checked. */
      toCheck?: string;
      /** Empty for what lies in no folder: it was joined with others, or goes by mail. */
      location: string;
      pageCount?: number;
      numbered?: TakenNumbers;
    }
  | {
      state: 'failed';
      error: string;
      numbered?: TakenNumbers;
      /** All that it lacks is its password. */
      isLocked?: true;
    }
  /** Numbers behind the last file that may have been written are free again. */
  | { state: 'stopped'; numbered?: TakenNumbers };

/** With page numbers that go on from file to file: how many pages had theirs before, and how many got one here. */
export interface TakenNumbers {
  before: number;
  pages: number;
}

/** Where results go: a folder, the folder of each file, where the user says each time, or a mail. */
export type BatchTarget = { folder: string } | 'sameFolder' | 'askEach' | 'mail';

export interface ProducedFile {
  name: string;
  /** The browser keeps it on disk. */
  content: Blob;
}

export interface BatchWatch {
  /** By the file's place in the list. Several are running at a time. */
  onStatus(index: number, status: BatchFileStatus): void;
  signal: AbortSignal;
  /**
   * Asked before so many pages get their numbers, of which the first should follow `from` others: answers how many it
   * follows, which are more where others have taken numbers meanwhile.
   */
  claimNumbers?(from: number, pages: number): Promise<number>;
  /** Told before anything with these numbers is written, and waited for. They are never given to another file. */
  onNumbered?(index: number, numbered: TakenNumbers): Promise<void>;
  /** Other files that no result may replace. */
  originals?: readonly string[];
  /** With `combine`, of the one document that comes out. When that fails, so does each of its files. */
  onCombined?(status: BatchFileStatus): void;
  /** Null passes the file. Without it, protected files are passed. One question at a time. */
  askPassword?(name: string, isWrong: boolean): Promise<string | null>;
}

/** Of all files that are worked on at a time, as they come. A larger one is worked on alone. */
const MOST_BYTES = 160 * 1024 ** 2;
const MOST_FILES = 4;
const SIZES_AT_ONCE = 50;

/** Gives up its room, or takes it again. */
type Hold = (bytes: number) => void;

/**
 * Works on all files, several at a time, and never changes one of them. Answers what goes by mail; after a stop, what was
 * done until then stays.
 */
export async function runBatch(
  platform: Platform,
  files: readonly BatchFile[],
  options: BatchOptions,
  target: BatchTarget,
  watch: BatchWatch,
): Promise<ProducedFile[]> {
  const { signal, onStatus } = watch;
  const isCombined = !!options.combine && options.output !== 'pdfcopy';
  const order = inListOrder(files.length);
  const ask = createQueue();
  const reader = batchReader(platform, files, signal);
  const readPdf = filesAsPdfs(platform, files, index => reader.read(files[index] as BatchFile), signal);
  const delivery = await deliverResults(platform, files, options, {
    target,
    order,
    ask,
    signal,
    originals: [...(watch.originals ?? []), ...files.map(({ location }) => location)],
  });
  const parts = new Map<number, CombinedPart>();
  /** Parts for which the whole has to be checked too. */
  let doubtful = 0;
  const numbers = numberInOrder(files.length, watch);
  const stopped: number[] = [];
  /** The last file of the list of which something may have been written. */
  let lastWritten = -1;

  /** Does to one PDF of the batch all that is chosen. */
  async function makeResult(file: FileInWork, { range, isKept }: BatchFile, watch: ProcessWatch, unlocked: Unlocked) {
    if (isKept) return processPdf(platform, file, { ...options, output: 'pdfcopy' }, watch);
    const toPdf = isPdfOutput(options.output);
    // Before its pages take numbers, which no other file would get.
    if (options.signature && !options.pdfa && !options.standard && (await encryptionOf(file.bytes, createPauses())))
      throw new Error(PROTECTED_NOTICE);
    const cut =
      range && !batchRangeEmpty(range) ? await selectedPages(file, range, !isConversion(options.output), watch) : file;
    if (isCombined && isConversion(options.output)) {
      const { bytes, ...final } = await finalPdf(cut, options, watch);
      return { ...final, files: [bytes] };
    }
    const wanted = isCombined ? withoutFinishing(options) : options;
    const isPortfolio = options.portfolios && toPdf && cut === file && !file.password;
    const asPortfolio = isPortfolio && (await numberPortfolio(platform, file, wanted, { ...watch, unlocked }));
    return asPortfolio || processPdf(platform, cut, wanted, watch);
  }
  type Unlocked = (file: FileInWork, work: (file: FileInWork) => Promise<BatchResult>) => Promise<BatchResult>;

  /** Reads one file of the list as a PDF, has its result made, and writes that. */
  async function makeAndDeliver(index: number, from: BatchFile, size: number, hold: Hold) {
    const onStep = (detail: string) => signal.aborted || onStatus(index, { state: 'running', detail });
    const numberPages = numbers.numberPages(index);
    const wait = <Answer>(answer: Promise<Answer>) => {
      hold(0);
      return answer.finally(() => hold(size));
    };
    const unlocked: Unlocked = (file, work) => withPassword(file, { ...watch, onStep, ask, wait }, work);

    delivery.check(from);
    onStep(t('Lecture…'));
    const file = await unlessAborted(signal, readPdf(index, { onStep }));
    if (file.bytes.length === 0) throw new Error(t('le fichier est vide'));
    const isCut = file.isCut || isCutShort(file.bytes);
    const result = await unlocked(file, file => makeResult(file, from, { signal, onStep, numberPages }, unlocked));
    const { pageCount } = result;
    const lost = lostParts({ ...file, isCut });
    const notes = [...lost, ...result.notes];
    const toCheck = told([...lost, ...result.missing]);

    if (isCombined) {
      if (toCheck) doubtful++;
      const { files, removedTexts } = result;
      const content = asBlob(files[0] as Uint8Array);
      parts.set(index, { name: from.name, content, password: file.password, removedTexts });
      return { name: t('(réuni)'), location: '', note: told(notes), toCheck };
    }
    const { headerFooter, batesNames, output, prefix, suffix } = options;
    const isNamedByNumbers = batesNames && headerFooter;
    if (isNamedByNumbers && !numbers.takenBy(index)) await numberPages(pageCount);
    const { before, pages } = numbers.takenBy(index) ?? { before: 0, pages: pageCount };
    const name = isNamedByNumbers
      ? batesFileName(headerFooter, before, pages)
      : outputName(from.name, output, prefix, suffix);
    await numbers.whenKept(index);
    signal.throwIfAborted();
    lastWritten = Math.max(lastWritten, index);
    const delivered = await delivery.deliver(index, from, name, result.files, () => hold(0));
    if (target === 'mail') notes.push(t('joint à l’e-mail'));
    return { ...delivered, note: told(notes), toCheck, pageCount };
  }

  async function runFile(index: number, from: BatchFile, size: number, hold: Hold) {
    try {
      const done = await makeAndDeliver(index, from, size, hold);
      onStatus(index, withNumbers(index, { state: 'done', ...done }));
    } catch (error) {
      if (signal.aborted) stopped.push(index);
      else onStatus(index, withNumbers(index, failureOf(error, signal)));
    } finally {
      hold(0);
      order.end(index);
      void numbers.end(index);
    }
  }

  function withNumbers<Ended extends BatchFileStatus>(index: number, status: Ended): Ended {
    const numbered = numbers.takenBy(index);
    return numbered ? { ...status, numbered } : status;
  }

  async function runAllFiles() {
    const enter = createRoom(MOST_BYTES);
    const sizes = sizesOf(platform, files);
    const least = Math.floor(MOST_BYTES / workersFor(files.length, MOST_FILES));
    const working: Promise<void>[] = [];
    for (const [index, file] of files.entries()) {
      // Files come in by the order of the list: a later one may have to wait for them.
      const size = Math.max(await sizes(index), least);
      const hold = await unlessAborted(signal, enter(size)).catch(() => undefined);
      if (!hold || signal.aborted) break;
      working.push(runFile(index, file, size, hold));
    }
    await Promise.all(working);
    for (const index of stopped) {
      const status = { state: 'stopped' } as const;
      onStatus(index, index <= lastWritten ? withNumbers(index, status) : status);
    }
  }

  async function combineAll() {
    const tell = (status: BatchFileStatus) => watch.onCombined?.(status);
    const indexes = [...parts.keys()].sort((a, b) => a - b);
    const first = files[indexes[0] ?? -1];
    if (!first) return;
    try {
      signal.throwIfAborted();
      const onStep = (detail: string) => tell({ state: 'running', detail });
      const inOrder = indexes.map(index => parts.get(index) as CombinedPart);
      const {
        pageCount,
        notes,
        missing,
        files: made,
      } = await combineResults(platform, inOrder, options, { signal, onStep });
      const { output, prefix, suffix } = options;
      const left = files.length - indexes.length;
      const lacking = [
        left && t('{left} {left|fichier en erreur n’y est pas|fichiers en erreur n’y sont pas}', { left }),
        doubtful && t('{doubtful} des fichiers réunis sont à vérifier', { doubtful }),
      ].flatMap(note => note || []);
      const toCheck = told([...lacking, ...missing]);
      notes.push(...lacking);
      const name = outputName(`${t('Lot combiné')}.pdf`, output, prefix, suffix);
      const delivered = await delivery.deliver(files.length, first, name, made, () => {});
      if (target === 'mail') notes.push(t('joint à l’e-mail'));
      tell({ state: 'done', ...delivered, note: told(notes), toCheck, pageCount });
    } catch (error) {
      const status = failureOf(error, signal);
      for (const index of indexes) onStatus(index, status);
      tell(status);
    }
  }

  try {
    await runAllFiles();
    await combineAll();
    return delivery.forMail();
  } finally {
    reader.end();
    delivery.end();
  }
}

const told = (notes: readonly string[]) => notes.join(' · ');

/** Unknown ones count for nothing. */
function sizesOf({ fileInfo }: Pick<Platform, 'fileInfo'>, files: readonly BatchFile[]) {
  const groups = new Map<number, ReturnType<typeof fileInfo>>();
  return async (index: number) => {
    const from = index - (index % SIZES_AT_ONCE);
    const locations = files.slice(from, from + SIZES_AT_ONCE).map(({ location }) => location);
    const group = groups.get(from) ?? fileInfo(locations).catch(() => []);
    groups.set(from, group);
    return (await group)[index - from]?.size ?? 0;
  };
}

const failureOf = (error: unknown, { aborted }: AbortSignal): BatchFileStatus =>
  aborted
    ? { state: 'stopped' }
    : { state: 'failed', error: describeLoadError(error), ...(error instanceof LockedError && { isLocked: true }) };
