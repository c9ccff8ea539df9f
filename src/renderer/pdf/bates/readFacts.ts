import type { FileFacts } from '../../../bridge/files';
import type { BatesFacts } from '../../../core/bates/batesFacts';
import { sameFacts } from '../../../shared/sameFacts';
import { batesFacts } from '../../state/bates/batesFacts';
import type { BatesFile } from '../../state/bates/batesJob';
import type { AppWindow } from '../../window/appWindow';
import { inFileWorkers } from '../fileSearch/inFileWorkers';
import { describeLoadError } from '../opening/describeLoadError';
import { handOver } from '../workers/handOver';

/** Then it is looked again which files are wanted first. */
const READ_AT_ONCE = 8;
/** Whenever new facts are shown, the whole dialog is drawn anew. */
const SHOWN_EACH_MS = 100;
/** The core answers for no more. */
const ASKED_AT_ONCE = 500;

/** Reads each file of a changing list once, and again when it has changed on the disk. */
export function readFacts(app: AppWindow) {
  const { platform, get, set } = app;
  const over = new AbortController();
  const onDisk = new Map<string, FileFacts | null>();
  let wanted: readonly BatesFile[] = [];
  let looking: Promise<unknown> = Promise.resolve();
  let isReading = false;
  /** What is to be shown soon. */
  const found = new Map<string, BatesFacts>();
  let showing: ReturnType<typeof setTimeout> | undefined;

  function show() {
    clearTimeout(showing);
    showing = undefined;
    if (found.size) set(batesFacts, { known: new Map([...get(batesFacts).known, ...found]) });
    found.clear();
  }

  const isWanted = (file: BatesFile) => wanted.some(({ location }) => location === file.location);
  const next = () =>
    over.signal.aborted
      ? []
      : wanted.filter(({ location }) => !get(batesFacts).known.has(location)).slice(0, READ_AT_ONCE);

  /** Gives those that are no longer what they were. */
  async function look(locations: readonly string[]) {
    const changed: string[] = [];
    for (let at = 0; at < locations.length; at += ASKED_AT_ONCE) {
      const some = locations.slice(at, at + ASKED_AT_ONCE);
      const facts = await platform.fileInfo(some).catch(() => []);
      for (const [index, location] of some.entries()) {
        const [before, now = null] = [onDisk.get(location), facts[index]];
        if (before && now && !sameFacts(before, now)) changed.push(location);
        onDisk.set(location, now ?? before ?? null);
      }
    }
    return changed;
  }

  async function readOn() {
    if (isReading) return;
    isReading = true;
    try {
      for (let some = next(); some.length; some = next()) {
        const files = some;
        await inFileWorkers(files, {
          signal: over.signal,
          sizeOf: async ({ location }) => looking.then(() => onDisk.get(location)?.size ?? 0),
          read: async file => (isWanted(file) ? platform.batch.read(file.location) : 'gone'),
          ask: (call, _file, { bytes, gaps }) => call('count', handOver(bytes), gaps),
          onEnd(index, answer) {
            const file = files[index] as BatesFile;
            const facts = answer instanceof Error ? { pages: 0, trouble: describeLoadError(answer) } : answer;
            if (!isWanted(file)) return;
            found.set(file.location, facts);
            showing ??= setTimeout(show, SHOWN_EACH_MS);
          },
        });
        show();
      }
    } finally {
      isReading = false;
    }
  }
  // It only fails at its end.
  const goOn = () => void readOn().catch(() => {});

  return {
    /** The most urgent first. What is no longer among them is read no more. */
    want(files: readonly BatesFile[], all: readonly BatesFile[]) {
      wanted = files;
      const added = all.flatMap(({ location }) => (onDisk.has(location) ? [] : location));
      for (const location of added) onDisk.set(location, null);
      if (added.length) looking = look(added);
      goOn();
    },
    /** Answers which files have changed meanwhile. */
    async lookAgain() {
      const changed = new Set(await look([...onDisk.keys()]));
      if (over.signal.aborted || changed.size === 0) return changed;
      show();
      set(batesFacts, { known: new Map([...get(batesFacts).known].filter(([location]) => !changed.has(location))) });
      goOn();
      return changed;
    },
    end() {
      over.abort();
      clearTimeout(showing);
      set(batesFacts, { known: new Map() });
    },
  };
}
