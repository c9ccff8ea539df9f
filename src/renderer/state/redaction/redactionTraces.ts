// What the last redactions have removed, and where that still stands. It is kept in memory alone, and never written down.
import type { Trace } from '../../../core/redaction/traces/trace';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, until } from '../../window/slices';

/** What has left as a file, while the document stays as it is. */
export interface ToldCopy {
  /** Of the file, or of the folder with its files. */
  name: string;
  /** Its pages are those of the document, in their order. */
  isWhole: boolean;
}

const NOTHING = {
  removed: [] as readonly string[],
  /** Shown until the user closes their window. */
  traces: [] as readonly Trace[],
  /** What they are in, if not the document. */
  copy: null as ToldCopy | null,
  /** They were not looked for since some of them, or other pages or files, came into the document. */
  areNew: false,
  /** The document had some when it was last looked through. */
  areLeft: false,
  /** While they are being looked for. */
  looking: null as AbortController | null,
  /** So many copies are being looked through. */
  copiesLooked: 0,
};

export const redactionTraces = defineSlice(NOTHING);

export function forgetTraces(app: AppWindow) {
  const { looking, copiesLooked } = app.get(redactionTraces);
  looking?.abort();
  app.set(redactionTraces, { ...NOTHING, copiesLooked });
}

/** The user has seen them. The words are looked for again after the next redaction. */
export function closeTraces(app: AppWindow) {
  app.get(redactionTraces).looking?.abort();
  app.set(redactionTraces, { traces: [], copy: null, looking: null });
}

/** With the report on a copy, the user has read of them. */
export function endCopyTraces(app: AppWindow) {
  if (app.get(redactionTraces).copy) closeTraces(app);
}

/** Once they have been looked for. */
export async function showsTraces(app: AppWindow) {
  await until(app, redactionTraces, ({ looking }) => !looking);
  return app.get(redactionTraces).traces.length > 0;
}

/** The list goes on in a question: of the two, only that is seen. Answers what it showed. */
export async function takeOverTraces(app: AppWindow) {
  await until(app, redactionTraces, ({ looking, copiesLooked }) => !looking && !copiesLooked);
  const { traces, copy } = app.get(redactionTraces);
  app.set(redactionTraces, { traces: [], copy: null });
  return { traces, copy };
}

/** For a new document that is made of this one. `removedTexts` are those that it has lost besides. */
export const allRemoved = (app: AppWindow, removedTexts: readonly string[] = []) => [
  ...app.get(redactionTraces).removed,
  ...removedTexts,
];

/** Pages have come from a document where this was redacted: the next save tells whether they still say it. */
export function learnRemoved(app: AppWindow, removedTexts: readonly string[]) {
  if (removedTexts.length) app.set(redactionTraces, { removed: allRemoved(app, removedTexts), areNew: true });
}

/** Something has come into the document that may say what was removed: the next save looks for it. */
export function lookAgain(app: AppWindow) {
  if (app.get(redactionTraces).removed.length) app.set(redactionTraces, { areNew: true });
}

/** Whether a file that leaves has to be looked through: only after a redaction. */
export const isSought = (app: AppWindow, removedTexts: readonly string[]) =>
  app.get(redactionTraces).removed.length + removedTexts.length > 0;
