import { nextTask } from '../workers/nextTask';

// The engine serves its requests in the order in which they come. So they wait here, where what is in view goes first
// and what has been scrolled past is never begun.

interface Job {
  /** 0 for what the user waits for; the higher, the later. */
  rank(): number;
  start(): Promise<unknown>;
}

/** Work that takes longer holds up nothing else. */
const TURN_MS = 400;
/** On a slow computer, what is in view would otherwise share the engine with all that comes after it. */
const URGENT_TURN_MS = 1500;

const PATIENCE_MS = 3000;
/** How long work besides drawing may hold up the page at a time. */
const MAX_WORK_MS = 8;

const waiting = new Set<Job>();
const running = new Map<Job, { isUrgent: boolean }>();
let isPlanned = false;
/** What goes on once the next picture in view is there. */
const awaitingView: (() => void)[] = [];

const drawsView = () => [...running.values()].some(run => run.isUrgent);

/** Does the work when its turn has come, unless `signal` is aborted before. */
export const inTurn = (rank: () => number, signal: AbortSignal, work: () => Promise<void>) =>
  new Promise<void>((resolve, reject) => {
    signal.throwIfAborted();
    const job: Job = { rank, start: () => work().then(resolve, reject) };
    waiting.add(job);
    signal.addEventListener('abort', () => waiting.delete(job) && reject(signal.reason));
    plan();
  });

/** Once all pages of one update have asked. */
function plan() {
  if (isPlanned) return;
  isPlanned = true;
  queueMicrotask(() => {
    isPlanned = false;
    startNext();
  });
}

function startNext() {
  if (running.size >= 3) return;
  const ranked = Array.from(waiting, job => ({ job, rank: job.rank() })).sort((a, b) => a.rank - b.rank);
  for (const { job, rank } of ranked) {
    const isUrgent = rank === 0;
    // What is in view comes page by page, and not all at the end.
    if (drawsView() || (!isUrgent && running.size >= 2)) return;
    waiting.delete(job);
    running.set(job, { isUrgent });
    const endTurn = () => {
      clearTimeout(timer);
      if (running.delete(job)) plan();
    };
    const timer = setTimeout(endTurn, isUrgent ? URGENT_TURN_MS : TURN_MS);
    void job.start().finally(() => {
      if (!isUrgent || document.hidden) return endTurn();
      // The next drawing would hold up the frame that shows this one.
      requestAnimationFrame(() =>
        setTimeout(() => {
          endTurn();
          tellDrawn();
        }),
      );
    });
  }
}

function tellDrawn() {
  for (const goOn of awaitingView.splice(0)) goOn();
}

/** The next picture in view is on the screen, or none has come for a while. */
export const viewDrawn = (patience = PATIENCE_MS) =>
  new Promise<void>(resolve => {
    awaitingView.push(resolve);
    // The browser draws nothing in a hidden tab, whose timers wait up to a minute.
    if (document.hidden) resolve();
    else setTimeout(resolve, patience);
  });

/** Lets the page draw and answer, what is in view first. */
export async function giveWay() {
  await nextTask();
  if (drawsView()) await viewDrawn();
}

/**
 * For long work on the page's thread: what this gives is called at every step, and may give a promise to wait for. The
 * page then gives way to what else there is to do.
 */
export function createPauses(pass: () => Promise<unknown> = giveWay) {
  let since = performance.now();
  async function wait() {
    await pass();
    since = performance.now();
  }
  return () => (performance.now() - since < MAX_WORK_MS ? undefined : wait());
}

/** How far an element is above or below the window, in pixels. */
export function distanceFromView(element: Element) {
  const { top, bottom } = element.getBoundingClientRect();
  return Math.max(top - innerHeight, -bottom, 0);
}
