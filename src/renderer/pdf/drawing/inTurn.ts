// The engine serves its requests in the order in which they come. So they wait here, where what is in view goes first
// and what has been scrolled past is never begun.

interface Job {
  /** 0 for what the user waits for; the higher, the later. */
  rank(): number;
  start(): Promise<unknown>;
}

/** Work that takes longer holds up nothing else. */
const TURN_MS = 400;

const waiting = new Set<Job>();
const running = new Map<Job, { isUrgent: boolean }>();
let isPlanned = false;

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
    const mayStart = isUrgent ? running.size < 3 : running.size < 2 && ![...running.values()].some(run => run.isUrgent);
    if (!mayStart) return;
    waiting.delete(job);
    running.set(job, { isUrgent });
    const endTurn = () => {
      clearTimeout(timer);
      if (running.delete(job)) plan();
    };
    const timer = setTimeout(endTurn, TURN_MS);
    void job.start().finally(endTurn);
  }
}

/** How far an element is above or below the window, in pixels. */
export function distanceFromView(element: Element) {
  const { top, bottom } = element.getBoundingClientRect();
  return Math.max(top - innerHeight, -bottom, 0);
}
