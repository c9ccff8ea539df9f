import type { BlockLines } from '../../lines/buildBlocks';
import { buildLines } from '../../lines/buildLines';
import { lineText } from '../../lines/cells';
import type { PageText } from '../../pageText';
import type { TextEdit } from '../textEdit';

/** The lines of exactly these fragments, or null when the page no longer has one of them. */
export function blockOfRuns(text: PageText, keys: readonly string[]): BlockLines | null {
  const wanted = new Set(keys);
  const runs = text.runs.filter(run => wanted.has(run.key));
  const lines = buildLines(runs);
  return lines.length && runs.length === wanted.size ? (lines as BlockLines) : null;
}

/** Null when the page has changed since the edit was made. */
export function editedLines(text: PageText, { runs, original }: TextEdit): BlockLines | null {
  const lines = blockOfRuns(text, runs);
  return lines?.map(line => lineText(line.cells)).join('\n') === original ? lines : null;
}
