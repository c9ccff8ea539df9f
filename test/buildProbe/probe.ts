// No command saves a document yet: this page builds one as a tab will, and watches its own pauses meanwhile.
import { EMPTY_EXTRAS } from '../../src/core/document/extras';
import { pagesFromSource } from '../../src/core/document/pageRef';
import { PasswordError } from '../../src/core/protection/passwordError';
import { setFontSource } from '../../src/core/systemFonts/systemFonts';
import type { TextEdit } from '../../src/core/text/edits/textEdit';
import { buildInWorker } from '../../src/renderer/pdf/building/buildInWorker';

async function probeBuild(url: string, pageCount: number, { stopsAtOnce = false, tagging = false } = {}) {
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
  const outcome = await buildInWorker(
    new Map([['s1', bytes]]),
    pages,
    { onStep, ...(tagging && { extras: { ...EMPTY_EXTRAS, tagging } }) },
    stop.signal,
  ).then(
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

/** The text of the first page is edited; the workstation has this font alone. Gives the file in Base64. */
async function probeEdit(url: string, fontUrl: string, edit: TextEdit) {
  const load = async (url: string) => new Uint8Array(await (await fetch(url)).arrayBuffer());
  const font = { bytes: await load(fontUrl), subset: true };
  setFontSource(
    async () => null,
    async () => [font],
  );
  const pages = pagesFromSource('s1', 1).map(page => ({ ...page, textEdits: [edit] }));
  const { bytes } = await buildInWorker(new Map([['s1', await load(url)]]), pages);
  return base64(bytes);
}

/** With thumbnails, and its first page in front. */
async function probeFinish(url: string, pageCount: number) {
  const file = new Uint8Array(await (await fetch(url)).arrayBuffer());
  const options = { thumbnails: 'embed', isForWeb: true } as const;
  const { bytes, notForWeb } = await buildInWorker(new Map([['s1', file]]), pagesFromSource('s1', pageCount), options);
  return { file: base64(bytes), notForWeb };
}

const base64 = (bytes: Uint8Array) => btoa(bytes.reduce((text, byte) => text + String.fromCharCode(byte), ''));

declare global {
  interface Window {
    probeBuild: typeof probeBuild;
    probeEdit: typeof probeEdit;
    probeFinish: typeof probeFinish;
  }
}
Object.assign(window, { probeBuild, probeEdit, probeFinish });
