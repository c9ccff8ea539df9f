import type { BuildResult } from '../../build/build';
import { t } from '../../i18n';
import { openPdf } from '../../pdf/openPdf';
import { findTraces, type KnownWords } from '../../redaction/traces/findTraces';

/** Whether a file of a batch still tells what was redacted in it. The words themselves are for no journal. */
export async function toldTraces(
  { bytes, removedTexts }: Pick<BuildResult, 'bytes' | 'removedTexts'>,
  { name, password }: { name: string; password: string | undefined },
  knownWords: KnownWords,
): Promise<string[]> {
  if (!removedTexts.some(Boolean)) return [];
  const { traces } = await findTraces(await openPdf(bytes, password), removedTexts, name, knownWords);
  const n = new Set(traces.map(({ word }) => word)).size;
  return n
    ? [t('{n} {n|mot caviardé se lit|mots caviardés se lisent} encore ailleurs dans ce fichier ou dans son nom', { n })]
    : [];
}
