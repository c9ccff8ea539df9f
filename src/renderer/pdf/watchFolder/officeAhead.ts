import type { FileFacts } from '../../../bridge/files';
import { kindOfType } from '../../../core/creation/fileKinds';
import { fileKind } from '../../../core/creation/fileType';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import { sameFacts } from '../../../shared/sameFacts';
import type { FileReference } from '../../platform/batch';
import type { Platform } from '../../platform/platform';
import { officeAsPdfs } from '../asPdf';
import { createPauses } from '../drawing/inTurn';
import type { DocumentFile } from '../opening/source';
import { createRoom } from '../workers/createRoom';
import { unlessAborted } from '../workers/unlessAborted';
import { readWhole } from './readWhole';

type Services = Pick<Platform, 'office' | 'fileInfo' | 'readFile'>;

/** The PDF of an Office document; nothing for what is to be converted alone. Fails with a sentence for the user. */
export type OfficeAhead = (file: FileReference, signal: AbortSignal) => Promise<DocumentFile | undefined>;

interface Run {
  files: FileReference[];
  /** By their paths. */
  made: Promise<Map<string, Made>>;
  /** How many documents are asked of the run: without any it ends. */
  asked: number;
  over: AbortController;
}

interface Made {
  /** Of the document as it was read. */
  facts: FileFacts;
  pdf: (Omit<DocumentFile, 'bytes'> & { content: Blob }) | Error;
}

/** In one run, of which two go on at a time: all fifty of a delivery are there as soon as one run of their program takes. */
const MOST_DOCUMENTS = 20;
const MOST_BYTES = 64 * 1024 ** 2;
/** A text or a table of thousands of pages would keep all others waiting: it is converted alone. */
const LARGE = 4 * 1024 ** 2;

const isOffice = ({ name }: FileReference) => kindOfType(extensionOf(name)) === 'office';

/**
 * Converts documents together with the next ones of those that wait, and these while others are worked on: the start of
 * their program takes longer than most of them.
 */
export function officeAhead(platform: Services, waiting: () => readonly FileReference[]): OfficeAhead {
  const runs = new Map<string, Run>();
  const enter = createRoom(2);
  /** The run that takes further files until there is room for it to begin. */
  let next: Run | undefined;

  const upcoming = () => waiting().filter(file => isOffice(file) && !runs.has(file.location));

  function nextRun() {
    const over = new AbortController();
    async function convert() {
      const leave = await enter(1);
      try {
        next = undefined;
        run.files.push(...upcoming().slice(0, Math.max(0, MOST_DOCUMENTS - run.files.length)));
        for (const { location } of run.files) runs.set(location, run);
        goOn();
        return await convertTogether(platform, run.files, over.signal);
      } finally {
        leave(0);
      }
    }
    const made = convert();
    // Who waits for it converts his document alone.
    made.catch(() => {});
    const run: Run = { files: [], made, asked: 0, over };
    return run;
  }

  function goOn() {
    if (!next && runs.size < 2 * MOST_DOCUMENTS && upcoming().length > 1) next = nextRun();
  }

  /** Of documents that nobody waits for any more. */
  function forget() {
    const wanted = new Set(waiting().map(({ location }) => location));
    for (const [location, { asked }] of runs) if (!asked && !wanted.has(location)) runs.delete(location);
  }

  return async (file, signal) => {
    if (!isOffice(file)) return undefined;
    const { location } = file;
    let run = runs.get(location);
    if (!run) {
      next ??= nextRun();
      next.files.push(file);
      run = next;
      runs.set(location, run);
    }
    run.asked++;
    try {
      const made = await unlessAborted(signal, run.made).catch(() => signal.throwIfAborted());
      const [facts] = await platform.fileInfo([location]);
      const { pdf, facts: then } = made?.get(location) ?? {};
      // The document may have been written anew.
      if (!pdf || !sameFacts(facts, then)) return undefined;
      if (pdf instanceof Error) throw pdf;
      const { content, ...rest } = pdf;
      return { ...rest, bytes: new Uint8Array(await content.arrayBuffer()) };
    } finally {
      runs.delete(location);
      if (--run.asked === 0 && signal.aborted) {
        run.over.abort(signal.reason);
        for (const { location } of run.files) runs.delete(location);
      }
      forget();
      if (!signal.aborted) goOn();
    }
  };
}

/** Documents that can't be read, or are none, are left out. */
async function convertTogether(platform: Services, files: readonly FileReference[], signal: AbortSignal) {
  const made = new Map<string, Made>();
  if (files.length < 2 || !(await platform.office.converter())) return made;
  const read = [];
  let bytes = 0;
  for (const file of files) {
    if (bytes > MOST_BYTES) break;
    signal.throwIfAborted();
    const [facts] = await platform.fileInfo([file.location]);
    const whole = facts && facts.size <= LARGE && (await readWhole(platform, file).catch(() => undefined));
    if (!whole) continue;
    bytes += whole.bytes.length;
    if (whole.bytes.length && fileKind(whole) === 'office') read.push({ file: whole, facts, location: file.location });
  }
  const documents = read.map(({ file }) => file);
  const pdfs = documents.length ? await officeAsPdfs(platform, documents, '', signal) : [];
  const pause = createPauses();
  for (const [rank, pdf] of pdfs.entries()) {
    const { location = '', facts } = read[rank] ?? {};
    if (facts) made.set(location, { facts, pdf: pdf instanceof Error ? pdf : kept(pdf) });
    const wait = pause();
    if (wait) await wait;
  }
  return made;
}

const kept = ({ bytes, ...file }: DocumentFile) => ({
  ...file,
  content: new Blob([bytes as Uint8Array<ArrayBuffer>]),
});
