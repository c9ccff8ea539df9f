// No command saves a document yet: this page builds one as a tab will, and watches its own pauses meanwhile.
import { pagesFromSource } from '../../src/core/document/pageRef';
import { PasswordError } from '../../src/core/protection/passwordError';
import { buildInWorker } from '../../src/renderer/pdf/buildInWorker';

async function probeBuild(url: string, pageCount: number, stopsAtOnce = false) {
  const bytes = new Uint8Array(await (await fetch(url)).arrayBuffer());
  const pages = pagesFromSource('s1', pageCount);
  const stop = new AbortController();
  const steps: string[] = [];
  const onStep = (text: string) => (stopsAtOnce ? stop.abort() : steps.push(text));

  const start = performance.now();
  let [lastTick, longestPauseMs] = [start, 0];
  const tick = () => {
    longestPauseMs = Math.max(longestPauseMs, performance.now() - lastTick);
    lastTick = performance.now();
  };
  const ticking = setInterval(tick);
  const outcome = await buildInWorker(new Map([['s1', bytes]]), pages, { onStep }, stop.signal).then(
    result => ({ size: result.bytes.length }),
    error => ({
      error: `${error.name}: ${error.message}`,
      lockedSource: error instanceof PasswordError && error.sourceId,
    }),
  );
  tick();
  clearInterval(ticking);
  return { ...outcome, steps, longestPauseMs, ms: performance.now() - start };
}

declare global {
  interface Window {
    probeBuild: typeof probeBuild;
  }
}
window.probeBuild = probeBuild;
