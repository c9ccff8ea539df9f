import type { KnownWords } from './findTraces';
import { lostWords } from './lostWords';
import { nothingSought, type Trace, type TraceReport } from './trace';
import { createWordFinder } from './wordFinder';
import { wordsOfFile } from './wordsOfFile';

/** Whether a file that is no PDF, such as a list of comments, still tells removed texts. */
export async function findTracesInText(
  bytes: Uint8Array,
  removed: readonly string[],
  fileName: string,
  knownWords: KnownWords = async () => new Set(),
): Promise<TraceReport> {
  const { longer, find } = createWordFinder(lostWords(removed).filter(({ isCommon }) => !isCommon));
  const said = [
    { kind: 'fileName', text: fileName },
    { kind: 'text', text: wordsOfFile(bytes) },
  ] as const;
  const candidates = said.flatMap(({ text }) => longer(text));
  const known = candidates.length ? await knownWords(candidates) : new Set<string>();
  const traces = said.flatMap(({ kind, text }): Trace[] =>
    Array.from(find(text, known), ({ text: word, isMeant }) => ({
      word,
      isMeant,
      kind,
      pages: [],
      ...(kind === 'fileName' && { text }),
    })),
  );
  return { ...nothingSought, traces };
}
