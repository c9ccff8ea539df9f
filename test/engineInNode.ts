// Imported first by tests that open documents without a browser. The engine, the build and the workers then run in the
// test's thread.
import './workersInNode';
import { onTestFinished, vi } from 'vitest';
import type { BuildOptions, Sources } from '../src/core/build/build';
import type { Part } from '../src/core/build/buildParts';
import type { PageRef } from '../src/core/document/pageRef';
import type { ImageCodec } from '../src/core/pictures/imageCodec';
import type { TakePart } from '../src/renderer/pdf/building/buildInWorker';
import type { AboutBuilt, Subject } from '../src/renderer/pdf/building/buildMessages';
import type { combineInWorker } from '../src/renderer/pdf/building/combineInWorker';
import type { tracesInWorker } from '../src/renderer/pdf/building/tracesInWorker';
import type { VersionsQuestion } from '../src/renderer/pdf/versions/answerVersions';
import type { askVersions } from '../src/renderer/pdf/versions/askVersions';
import type { AppWindow } from '../src/renderer/window/appWindow';

// What the engine expects of a newer Node.js than the oldest that we run on.
Reflect.get(Promise, 'withResolvers') ??
  Object.assign(Promise, {
    withResolvers() {
      const settlers = {};
      // The executor runs at once and puts resolve and reject into settlers. The outer assign then
      // adds the promise to that same object, which the caller gets.
      return Object.assign(settlers, {
        promise: new Promise((resolve, reject) => Object.assign(settlers, { resolve, reject })),
      });
    },
  });
Reflect.get(ArrayBuffer.prototype, 'transferToFixedLength') ??
  Object.assign(ArrayBuffer.prototype, {
    transferToFixedLength(this: ArrayBuffer, length: number) {
      // This is a copy, so the old buffer stays attached and readable, where the built-in method
      // detaches it. slice also stops at the buffer's end, so a greater length adds no zeros.
      return this.slice(0, length);
    },
  });
// @ts-expect-error: it has no types
Object.assign(globalThis, { pdfjsWorker: await import('pdfjs-dist/legacy/build/pdf.worker.mjs') });

// It would put what a worker has in the place of the page's document.
vi.mock('../src/renderer/pdf/opening/engineInWorker', () => ({ bytesOf() {} }));

vi.mock('../src/renderer/pdf/building/buildInWorker', async original => {
  const [{ buildPdfDetailed, buildUnwritten }, { buildParts }, { answerBuilt }] = [
    await import('../src/core/build/buildPdf'),
    await import('../src/core/build/buildParts'),
    await import('../src/renderer/pdf/building/answerBuilt'),
  ];
  // The real module's exports come first, so those not named here stay real. The three below
  // replace their namesakes and call the core's build directly.
  return {
    ...(await original<object>()),
    // Builds anew for the question and hands the outcome to answerBuilt; nothing is kept for the
    // next one.
    askInWorker: async <About extends Subject>(
      files: Sources,
      pages: PageRef[],
      about: About,
      question: AboutBuilt[About]['question'],
      options: BuildOptions,
    ) => answerBuilt(await buildUnwritten(files, pages, options), about, question),
    async buildInWorker(files: Sources, pages: PageRef[], options: BuildOptions, signal?: AbortSignal) {
      // It has no browser, which would change pictures.
      const result = await buildPdfDetailed(files, pages, { codec: {} as ImageCodec, ...options });
      // The signal is looked at after the build: an abort doesn't shorten the work, but the
      // promise then rejects instead of giving a result.
      signal?.throwIfAborted();
      return result;
    },
    async buildPartsInWorker(
      files: Sources,
      parts: readonly Part[],
      take: TakePart,
      options: BuildOptions,
      signal?: AbortSignal,
    ) {
      let count = 0;
      // The next part is asked for once take has settled, so parts arrive in order, counted from
      // 0. An abort is noticed between two parts, before the next one is taken.
      for await (const result of buildParts(files, parts, options)) {
        signal?.throwIfAborted();
        await take(result, count++);
      }
    },
  };
});

vi.mock('../src/renderer/pdf/building/commentSummaryInWorker', async () => {
  const { commentSummaryPdf } = await import('../src/core/comments/summary/sheets/commentSummaryPdf');
  return { commentSummaryInWorker: commentSummaryPdf };
});

vi.mock('../src/renderer/pdf/building/combineInWorker', async () => {
  const { combineFiles } = await import('../src/core/build/combineFiles');
  return {
    combineInWorker: (async (files, options) => {
      // The bytes may be an array already, or something like a Blob that has to be read.
      // Promise.all keeps the order of the files, however long each one takes.
      const opened = files.map(async ({ bytes, ...file }) => ({
        ...file,
        bytes: bytes instanceof Uint8Array ? bytes : new Uint8Array(await bytes.arrayBuffer()),
      }));
      return combineFiles(await Promise.all(opened), options);
    }) satisfies typeof combineInWorker,
  };
});

// Made at once: a second import that comes while a mock is being made gets the real module.
vi.mock('../src/renderer/pdf/building/tracesInWorker', () => ({
  tracesInWorker: (async ({ bytes, fileName, password }, removed) => {
    const { findTraces } = await import('../src/core/redaction/traces/findTraces');
    const { findTracesInText } = await import('../src/core/redaction/traces/findTracesInText');
    // The first five bytes decide: a file that begins with %PDF- is opened as a PDF, and any other
    // is searched as text, also a PDF with something before its header.
    if (!Buffer.from(bytes.subarray(0, 5)).equals(Buffer.from('%PDF-')))
      return findTracesInText(bytes, removed, fileName);
    const { openPdf } = await import('../src/core/pdf/openPdf');
    return findTraces(await openPdf(bytes, password), removed, fileName);
  }) satisfies typeof tracesInWorker,
}));

vi.mock('../src/renderer/pdf/versions/askVersions', () => ({
  askVersions: (async (files, about, question, signal) => {
    signal?.throwIfAborted();
    const { answerVersions } = await import('../src/renderer/pdf/versions/answerVersions');
    // The plain object of files becomes a map under the same keys, and the subject is folded into
    // the question, since answerVersions takes a single message.
    return answerVersions(new Map(Object.entries(files)), { about, ...question } as VersionsQuestion) as never;
  }) satisfies typeof askVersions,
}));

/** Opens files as one document, and closes it with the test. */
export function openFiles(app: AppWindow, ...files: Uint8Array[]) {
  // Registered before the opening, so that the document is closed even when it fails to open.
  onTestFinished(() => app.doc.close());
  return app.doc.open(files.map((bytes, index) => ({ name: `${index}.pdf`, bytes, location: `/${index}.pdf` })));
}
