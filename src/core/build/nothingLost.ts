import type { BuildResult } from './build';

/** What a build tells beside its bytes, as long as all goes well. */
export const nothingLost = (): Omit<BuildResult, 'bytes'> => ({
  signaturesRemoved: 0,
  failedFields: [],
  keptFields: [],
  failedTextEdits: 0,
  textsOver: [],
  lostBinaries: 0,
  pagesAsPictures: 0,
  correctedScansKept: 0,
  untaggedPages: 0,
  missingLetters: new Set(),
  removedTexts: [],
});
