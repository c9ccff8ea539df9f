import { lookXml, runTextXml, type WordLook } from '../../officePackages/wordText';
import type { StyledRun } from '../structure/exportStructure';
import type { WordFile } from './wordFile';
import { lookOf } from './wordLooks';

/** Neighbours that lead to the same address are one link. */
export function runsXml(runs: readonly StyledRun[], size: number, style: WordLook, file: WordFile): string {
  let xml = '';
  let open: string | undefined;
  for (const run of runs) {
    const target = run.link && file.relateLink(run.link);
    if (target !== open) {
      xml += `${open ? '</w:hyperlink>' : ''}${target ? `<w:hyperlink r:id="${target}">` : ''}`;
      open = target;
    }
    xml += runXml(run, { size, style, isLink: !!target, file });
  }
  return open ? `${xml}</w:hyperlink>` : xml;
}

interface RunPlace {
  size: number;
  style: WordLook;
  isLink: boolean;
  file: WordFile;
}

function runXml(run: StyledRun, { size, style, isLink, file }: RunPlace): string {
  const look = lookOf(run, size);
  const properties = isLink
    ? `<w:rStyle w:val="Hyperlink"/>${lookXml({ ...look, color: style.color }, style)}`
    : lookXml(look, style);
  const all = run.script ? `${properties}<w:vertAlign w:val="${run.script}script"/>` : properties;
  const written = all && `<w:rPr>${all}</w:rPr>`;
  if (run.note) return file.addNote(run.note, written, runsXml(run.note.runs, run.note.size, style, file));
  return `<w:r>${written}${runTextXml(run.text)}</w:r>`;
}
