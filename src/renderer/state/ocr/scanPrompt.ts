import { defineSlice, derive } from '../../window/slices';
import { documentState } from '../document/document';
import { readStored, readStoredJson, removeStored, writeStored, writeStoredJson } from '../storage/storage';

const PROMPT_KEY = 'quorvin-pdf.scanPrompt';
/** The files for which the question has been answered, the latest first. */
const ANSWERED = 'ostrel.numerises.repondus';
const MOST_ANSWERED = 500;

/** Whoever opens a scanned document is asked what to do with it. */
export const loadScanPrompt = () => readStored(PROMPT_KEY) !== 'non';

/** Switched on again, it comes for all documents. */
export function setScanPrompt(on: boolean) {
  if (!on) return void writeStored(PROMPT_KEY, 'non');
  removeStored(PROMPT_KEY);
  removeStored(ANSWERED);
}

function answeredFiles(): unknown[] {
  const stored = readStoredJson(ANSWERED);
  return Array.isArray(stored) ? stored : [];
}

export const isAnswered = (location: string | undefined) => !!location && answeredFiles().includes(location);
export const keepAnswered = (location: string) =>
  writeStoredJson(ANSWERED, [...new Set([location, ...answeredFiles()])].slice(0, MOST_ANSWERED));
export const forgetAnswered = (location: string) =>
  writeStoredJson(
    ANSWERED,
    answeredFiles().filter(other => other !== location),
  );

export const scanPrompt = defineSlice({
  open: false,
  /** The edition of the document for which it has been answered. */
  answered: undefined as number | undefined,
});

/** The file of that document, which another save may put elsewhere. */
export const answeredFile = derive(
  ({ get }) => [get(scanPrompt).answered, get(documentState)],
  (answered, { edition, file }) => (answered === edition ? file?.location : undefined),
);
