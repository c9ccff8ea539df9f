// Builds documents as a tab does, without its window, and watches its own pauses meanwhile.
import type { BatchOptions } from '../../src/core/batch/options';
import { EMPTY_EXTRAS } from '../../src/core/document/extras';
import { pagesFromSource } from '../../src/core/document/pageRef';
import { PasswordError } from '../../src/core/pdf/encryption/passwordError';
import type { DownsampleOptions, Reduction } from '../../src/core/reduction/reduction';
import { setFontSource } from '../../src/core/systemFonts/systemFonts';
import type { TextEdit } from '../../src/core/text/edits/textEdit';
import { buildInWorker } from '../../src/renderer/pdf/building/buildInWorker';
import { downsampleImages } from '../../src/renderer/pdf/building/downsampleImages';
import type { Platform } from '../../src/renderer/platform/platform';

async function probeBuild(url: string, pageCount: number, { stopsAtOnce = false, tagging = false } = {}) {
  const bytes = await load(url);
  const pages = pagesFromSource('s1', pageCount);
  const stop = new AbortController();
  const steps: string[] = [];
  const onStep = (text: string) => (stopsAtOnce ? stop.abort() : steps.push(text));

  const start = performance.now();
  const longestPause = watchPauses();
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
  return { ...outcome, steps, longestPauseMs: longestPause(), ms: performance.now() - start };
}

/** Until the answer is called, which gives the longest. */
function watchPauses() {
  let [lastTick, longestMs] = [performance.now(), 0];
  const tick = () => {
    longestMs = Math.max(longestMs, performance.now() - lastTick);
    lastTick = performance.now();
  };
  const ticking = setInterval(tick);
  return () => {
    tick();
    clearInterval(ticking);
    return longestMs;
  };
}

/** A reduced copy, in Base64. */
async function probeReduction(url: string, pageCount: number, reduce: Reduction) {
  const files = new Map([['s1', await load(url)]]);
  const longestPause = watchPauses();
  const start = performance.now();
  const { bytes, reduced } = await buildInWorker(files, pagesFromSource('s1', pageCount), { reduce });
  const [ms, pauseMs] = [performance.now() - start, longestPause()];
  return { ms, pauseMs, reduced, file: await inBase64(bytes) };
}

/** A finished file with smaller pictures, in Base64. */
async function probePictures(url: string, options: DownsampleOptions) {
  const { bytes, ...counts } = await downsampleImages(await load(url), options);
  return { ...counts, file: await inBase64(bytes) };
}

/** The text of the first page is edited; the workstation has this font alone. Gives the file in Base64. */
async function probeEdit(url: string, fontUrl: string, edit: TextEdit) {
  const font = { bytes: await load(fontUrl), subset: true };
  setFontSource(
    async () => null,
    async () => [font],
  );
  const pages = pagesFromSource('s1', 1).map(page => ({ ...page, textEdits: [edit] }));
  const { bytes } = await buildInWorker(new Map([['s1', await load(url)]]), pages);
  return inBase64(bytes);
}

/** With thumbnails, and its first page in front. */
async function probeFinish(url: string, pageCount: number) {
  const file = await load(url);
  const options = { thumbnails: 'embed', isForWeb: true } as const;
  const { bytes, notForWeb } = await buildInWorker(new Map([['s1', file]]), pagesFromSource('s1', pageCount), options);
  return { file: await inBase64(bytes), notForWeb };
}

interface Told {
  name: string;
  note?: string;
  error?: string;
  ms: number;
}

/**
 * Files of a server go through a batch, and back to it under the same names. Gives the time between, the longest pause of
 * the page meanwhile, and what was told of each file.
 */
async function probeBatch(server: string, names: readonly string[], options: BatchOptions) {
  const { runBatch } = await import('../../src/renderer/pdf/batch/runBatch');
  const addressOf = (name: string) => `${server}/${encodeURIComponent(name)}`;
  const waiting = new Map<string, Uint8Array>();
  const passwords = new Map<string, string>();
  for (const name of names) {
    const answer = await fetch(addressOf(name));
    passwords.set(name, decodeURI(answer.headers.get('x-password') ?? ''));
    waiting.set(name, new Uint8Array(await answer.arrayBuffer()));
  }

  const made = new Map<string, Blob>();
  const platform = {
    userName: async () => 'Camille',
    fileInfo: async (locations: string[]) => locations.map(name => ({ size: waiting.get(name)?.length ?? 0 })),
    async readFile(name: string) {
      const bytes = waiting.get(name);
      waiting.delete(name);
      return { name, bytes };
    },
    batch: {
      beginResults: async () => ({
        async write(_folder: string, name: string, bytes: Uint8Array<ArrayBuffer>) {
          made.set(name, new Blob([bytes]));
          return { name };
        },
        end() {},
      }),
    },
  } as unknown as Platform;
  const begun = new Map<number, number>();
  const told = names.map((name): Told => ({ name, ms: 0 }));
  const longestPause = watchPauses();
  const start = performance.now();
  const files = names.map(name => ({ name, location: name }));
  await runBatch(
    platform,
    files,
    options,
    { folder: '/' },
    {
      signal: new AbortController().signal,
      askPassword: async (name, isWrong) => (!isWrong && passwords.get(name)) || null,
      onStatus(index, status) {
        if (!begun.has(index)) begun.set(index, performance.now());
        const { note, error } = { note: '', error: undefined, ...status };
        Object.assign(told[index] as Told, { note, error, ms: performance.now() - (begun.get(index) ?? 0) });
      },
    },
  );
  const [ms, pauseMs] = [performance.now() - start, longestPause()];
  for (const [name, body] of made) await fetch(addressOf(name), { method: 'POST', body });
  return { ms, pauseMs, told };
}

const load = async (url: string) => new Uint8Array(await (await fetch(url)).arrayBuffer());

function inBase64(bytes: Uint8Array) {
  const reader = new FileReader();
  reader.readAsDataURL(new Blob([new Uint8Array(bytes)]));
  return new Promise<string>(resolve => {
    reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '');
  });
}

declare global {
  interface Window {
    probeBuild: typeof probeBuild;
    probeEdit: typeof probeEdit;
    probePictures: typeof probePictures;
    probeReduction: typeof probeReduction;
    probeFinish: typeof probeFinish;
    probeBatch: typeof probeBatch;
  }
}
Object.assign(window, { probeBuild, probeEdit, probePictures, probeReduction, probeFinish, probeBatch });
