import { relative } from 'node:path';
import type { FileFacts } from '../../bridge/files';
import type { Arrivals } from '../../bridge/watchFolder';
import { sameish } from '../../core/watchFolder/watchCandidate';
import { byText } from '../../shared/byText';
import { createQueue, type Queue } from '../../shared/queue';
import { sameFacts } from '../../shared/sameFacts';
import { fileFacts } from '../files/fileFacts';
import { checkPageRead, isInside, realTarget } from '../files/pageAccess';
import { t } from '../i18n';
import { onPageLost } from '../shell/onPageLost';
import type { View } from '../shell/shell';
import type { Conversions } from './conversions';
import { filesBelow, type WatchedFolder } from './filesBelow';
import { isComplete, isHeld } from './isComplete';
import type { Sources } from './sources';

/** How long a file must have stayed the same. One that ends as it should only has to be seen twice. */
const UNKNOWN_MS = 8000;
const UNFINISHED_MS = 30_000;
const EMPTY_MS = 5 * 60_000;

/** After that, the user hears that nobody can read a file. */
const BARRED_MS = 10 * 60_000;

const MOVE_AGAIN_MS = 60_000;
/** Of a folder that refuses all its files, only some are tried each time. */
const MOST_IN_VAIN = 50;
/** A server that no longer answers holds a thread of the core for each. */
const AT_ONCE = 8;

interface Sight extends FileFacts {
  since: number;
  /** The page knows of it. */
  isTold: boolean;
  /** The file ends as files of its type do. */
  isComplete?: boolean | undefined;
  /** The file has been seen growing; or its conversion has failed, perhaps for want of what was still to come. */
  isSlow?: boolean;
  /** Nobody can read the file now. */
  isHeld?: boolean;
  /** The page knows that. */
  isBarred?: boolean;
}

interface Watch {
  id: string;
  seen: Map<string, Sight>;
  moved: Arrivals['moved'];
}

/** What comes into the watched folder of a page. Each file is told once, when it seems that nobody is writing it any more. */
export function createArrivals(sources: Sources, conversions: Pick<Conversions, 'moveSettled'>) {
  const watches = new Map<View, Watch>();
  /** A folder is listed once at a time, whoever asks: its server may never answer. */
  const turns = new Map<string, Queue>();
  let lastMoves = performance.now();
  /** Files that could not be moved, until the others have had their turn. */
  const inVain = new Set<string>();

  function watchOf(page: View, id: string) {
    const present = watches.get(page);
    if (present?.id === id) return present;
    if (!present) {
      const release = onPageLost(page, () => {
        watches.delete(page);
        release();
      });
    }
    const watch: Watch = { id, seen: new Map(), moved: [] };
    watches.set(page, watch);
    return watch;
  }

  function inTurn<Result>(folder: string, work: () => Promise<Result>) {
    const key = sameish(folder);
    const turn = turns.get(key) ?? createQueue();
    turns.set(key, turn);
    return turn(work);
  }

  async function look({ seen }: Watch, folder: WatchedFolder, signal: AbortSignal) {
    await checkPageRead(folder.input);
    const paths = await filesBelow(await reallyApart(folder), path => seen.has(path), signal);
    const sights = paths.map(path => seen.get(path));
    if (seen.size > paths.length || sights.includes(undefined)) {
      const present = new Set(paths);
      for (const path of seen.keys()) if (!present.has(path)) seen.delete(path);
    }

    const now = performance.now();
    const untold = paths.filter((_path, index) => !sights[index]?.isTold);
    const arrived: string[] = [];
    for (let first = 0; first < untold.length; first += AT_ONCE) {
      signal.throwIfAborted();
      const some = untold.slice(first, first + AT_ONCE);
      const areReady = await Promise.all(some.map(path => isReady(seen, path, now)));
      arrived.push(...some.filter((_path, index) => areReady[index]));
    }
    const barred = untold.filter(path => {
      const sight = seen.get(path);
      if (!sight?.isHeld || sight.isBarred || now - sight.since < BARRED_MS) return false;
      sight.isBarred = true;
      return true;
    });
    return { arrived: arrived.sort(byText), barred };
  }

  async function isReady(seen: Watch['seen'], path: string, now: number) {
    const facts = await fileFacts(path);
    const sight = seen.get(path);
    const source = sources.get(path);
    if (!facts) seen.delete(path);
    // A file that was converted is only to be moved.
    else if (source?.isSettled && sameFacts(source, facts)) seen.set(path, { ...facts, since: now, isTold: true });
    else if (!sight || !sameFacts(sight, facts))
      seen.set(path, { ...facts, since: now, isTold: false, isSlow: !!sight });
    else if (now - sight.since >= (await quietNeeded(path, sight))) {
      sight.isTold = true;
      if (source?.isSettled) await sources.forget(path);
      return true;
    }
    return false;
  }

  async function moveAgain({ seen, moved }: Watch) {
    if (performance.now() - lastMoves < MOVE_AGAIN_MS) return;
    lastMoves = Number.POSITIVE_INFINITY;
    const most = inVain.size + MOST_IN_VAIN;
    try {
      // As this watch spells them: they may have been converted under other letters of the same path.
      for (const path of [...seen.keys()].filter(path => sources.get(path) && !inVain.has(path))) {
        const end = await conversions.moveSettled(path);
        if (end?.is === 'stuck' && inVain.add(path).size === most) return;
        if (end?.is === 'stored') moved.push({ from: path, to: end.location });
        // What lies there now is another file, or somebody has gone on with it.
        if (end && end.is !== 'stuck') seen.delete(path);
      }
      inVain.clear();
    } finally {
      lastMoves = performance.now();
    }
  }

  return {
    isWatching: (page: View, id: string) => watches.get(page)?.id === id,
    async find(
      page: View,
      id: string,
      folder: WatchedFolder,
      signal: AbortSignal,
    ): Promise<Pick<Arrivals, 'arrived' | 'barred' | 'moved'>> {
      const watch = watchOf(page, id);
      const found = await inTurn(folder.input, async () => {
        signal.throwIfAborted();
        return look(watch, folder, signal);
      });
      void moveAgain(watch);
      return { ...found, moved: watch.moved.splice(0) };
    },
    /** What the file was when it arrived. */
    factsOf: (page: View, path: string) => watches.get(page)?.seen.get(path),
    /** Whether more of the file may come: its type doesn't tell, and it is new. */
    mayGrow(page: View, path: string) {
      const sight = watches.get(page)?.seen.get(path);
      return !!sight && sight.isComplete === undefined && performance.now() - sight.since < UNFINISHED_MS;
    },
    /** For a file that has left the folder. Another one of its name may be there before the next look. */
    forget: (page: View, path: string) => void watches.get(page)?.seen.delete(path),
    /** Lets the file arrive once more. */
    expect(page: View, path: string) {
      const sight = watches.get(page)?.seen.get(path);
      if (sight) Object.assign(sight, { isTold: false, isSlow: true });
    },
  };
}

async function quietNeeded(path: string, sight: Sight) {
  sight.isHeld = await isHeld(path);
  if (sight.isHeld) return Number.POSITIVE_INFINITY;
  if (!sight.size) return EMPTY_MS;
  sight.isComplete = await isComplete(path, sight.size);
  if (sight.isComplete) return 0;
  return sight.isSlow || sight.isComplete === false ? UNFINISHED_MS : UNKNOWN_MS;
}

/** The same folder has many paths: by a link, on a drive that stands for a network folder. */
async function reallyApart(folder: WatchedFolder): Promise<WatchedFolder> {
  const [input, output] = await Promise.all([realTarget(folder.input), realTarget(folder.output)]);
  if (sameish(input) === sameish(output))
    throw new Error(t('Le dossier des PDF doit être différent du dossier surveillé.'));
  return isInside(input, output) ? { ...folder, output: `${folder.input}/${relative(input, output)}` } : folder;
}
