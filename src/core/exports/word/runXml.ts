import { lookXml, runTextXml, type WordLook } from '../../officePackages/wordText';
import { isFromRight } from '../../text/lines/fromRight';
import type { StyledRun } from '../structure/exportStructure';
import type { WordFile } from './wordFile';
import { halfPoints, lookOf } from './wordLooks';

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

/** Of the end of a paragraph: Word makes its last line as high as this, and who goes on writing there writes so. */
export function endXml(runs: readonly StyledRun[], size: number, style: WordLook): string {
  const last = runs.findLast(({ script }) => !script);
  const { font, size: own } = last ? lookOf(last, size) : { font: style.font, size: halfPoints(size) };
  const look = lookXml({ ...style, font, size: own }, style);
  return look && `<w:rPr>${look}</w:rPr>`;
}

interface RunPlace {
  size: number;
  style: WordLook;
  isLink: boolean;
  file: WordFile;
}

function runXml(run: StyledRun, { size, style, isLink, file }: RunPlace): string {
  const look = lookOf(run, size);
  if (run.note) {
    const { runs, size: ofNote } = run.note;
    const noteStyle = file.lookOf('FootnoteText');
    const text = { runs: runsXml(runs, ofNote, noteStyle, file), end: endXml(runs, ofNote, noteStyle) };
    return file.addNote(run.note, lookXml(look, style), text);
  }
  const properties = isLink
    ? `<w:rStyle w:val="Hyperlink"/>${lookXml({ ...look, color: style.color }, style)}`
    : lookXml(look, style);
  const script = run.script ? `<w:vertAlign w:val="${run.script}script"/>` : '';
  const all = properties + script + (isFromRight(run.text) ? '<w:rtl/>' : '');
  const written = all && `<w:rPr>${all}</w:rPr>`;
  return `<w:r>${written}${runTextXml(run.text)}</w:r>`;
}
