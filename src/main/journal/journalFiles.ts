import { appendFileSync, mkdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { endOf, type JournalLevel, journalLine } from './journalLine';
import { maskPrivate } from './masking';

export interface Journal {
  readonly dir: string;
  /** The file that is written now. */
  readonly file: string;
  write(level: JournalLevel, category: string, message: string, detail?: string, at?: Date): void;
  /** Puts what still waits on the disk. */
  flush(): void;
  /** The files that hold something, the oldest first. */
  files(): string[];
  /** The end of the journal, in whole lines. */
  tail(longest?: number): string;
  /** Of all its files, in bytes. */
  size(): number;
}

export interface JournalSettings {
  /** The size at which a new file begins, in bytes. */
  rotateAt?: number;
  filesHeld?: number;
  /** How long lines wait for others to be written together; errors never wait. */
  flushDelayMs?: number;
  /** Hides what no reader of the journal may learn. */
  mask?: (text: string) => string;
}

/** A journal in a folder. Nothing it does ever fails: what can't be written is lost. */
export function createJournal(dir: string, settings: JournalSettings = {}): Journal {
  const { rotateAt = 1024 * 1024, flushDelayMs = 1000, mask = maskPrivate([]) } = settings;
  const filesHeld = Math.max(2, settings.filesHeld ?? 5);
  const file = join(dir, 'ostrel-pdf.log');
  const numbered = (number: number) => join(dir, `ostrel-pdf.${number}.log`);
  const newestFirst = [file, ...Array.from({ length: filesHeld - 1 }, (_, index) => numbered(index + 1))];

  let pending = '';
  let timer: NodeJS.Timeout | undefined;

  function flush() {
    clearTimeout(timer);
    timer = undefined;
    const block = pending;
    pending = '';
    if (!block) return;
    attempt(() => {
      mkdirSync(dir, { recursive: true, mode: 0o700 });
      // Asked each time: another core may be writing its last lines here.
      const size = sizeOf(file);
      if (size > 0 && size + Buffer.byteLength(block) > rotateAt) attempt(rotate);
      appendFileSync(file, block);
    });
  }

  function rotate() {
    // The current file moves first: while another program holds it, no older one is given up for it.
    const moving = `${file}.${process.pid}`;
    renameSync(file, moving);
    if (sizeOf(moving) < rotateAt / 2) {
      // Another core was faster, and this is already its new file.
      appendFileSync(file, readFileSync(moving));
      rmSync(moving);
      return;
    }
    for (let number = filesHeld - 1; number > 1; number--) {
      attempt(() => renameSync(numbered(number - 1), numbered(number)));
    }
    renameSync(moving, numbered(1));
  }

  return {
    dir,
    file,
    flush,
    write(level, category, message, detail, at = new Date()) {
      attempt(() => {
        pending += journalLine({ at, level, category, message, detail }, mask);
        if (level === 'ERREUR' || flushDelayMs <= 0) flush();
        else timer ??= setTimeout(flush, flushDelayMs).unref();
      });
    },
    files: () => newestFirst.filter(path => sizeOf(path) > 0).reverse(),
    tail(longest = 200_000) {
      flush();
      let text = '';
      for (const path of newestFirst) {
        if (text.length >= longest) break;
        text = (attempt(() => readFileSync(path, 'utf8')) ?? '') + text;
      }
      return endOf(text, longest);
    },
    size() {
      flush();
      return newestFirst.reduce((total, path) => total + sizeOf(path), 0);
    },
  };
}

const sizeOf = (path: string) => attempt(() => statSync(path, { throwIfNoEntry: false })?.size) ?? 0;

function attempt<Result>(run: () => Result): Result | undefined {
  try {
    return run();
  } catch {
    return undefined;
  }
}
