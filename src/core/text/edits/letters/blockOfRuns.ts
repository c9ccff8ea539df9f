import type { BlockLines } from '../../lines/buildBlocks';
import { buildLines } from '../../lines/buildLines';
import { lineText } from '../../lines/cells';
import { linesAsRead } from '../../lines/linesAsRead';
import type { PageText } from '../../pageText';
import type { TextEdit } from '../textEdit';

/** The lines of exactly these fragments, or null when the page no longer has one of them. */
export function blockOfRuns(text: PageText, keys: readonly string[]): BlockLines | null {
  const wanted = new Set(keys);
  const runs = text.runs.filter(run => wanted.has(run.key));
  if (!runs.length || runs.length !== wanted.size) return null;
  // What stands around a line tells whether its words belong together.
  const lines = buildLines(text.runs).filter(line => line.runs.some(({ key }) => wanted.has(key)));
  const isWhole = lines.every(line => line.runs.every(({ key }) => wanted.has(key)));
  return linesAsRead((isWhole ? lines : buildLines(runs)) as BlockLines);
}

/** Null when the page has changed since the edit was made. */
export function editedLines(text: PageText, { runs, original }: TextEdit): BlockLines | null {
  const lines = blockOfRuns(text, runs);
  return lines?.map(line => lineText(line.cells)).join('\n') === original ? lines : null;
}
