import { escapeXml } from '../../../shared/xml';
import type { StyledRun } from '../structure/exportStructure';
import type { WordFile } from './wordFile';
import { lookOf, type WordLook } from './wordLooks';

/** The order of these elements is part of the format. */
export function lookXml(look: WordLook, style?: WordLook): string {
  const font = escapeXml(look.font);
  const flag = (name: string, value: boolean) => (value ? `<w:${name}/>` : `<w:${name} w:val="0"/>`);
  return [
    look.font !== style?.font && `<w:rFonts w:ascii="${font}" w:hAnsi="${font}" w:eastAsia="${font}" w:cs="${font}"/>`,
    look.bold !== (style?.bold ?? false) && flag('b', look.bold),
    look.italic !== (style?.italic ?? false) && flag('i', look.italic),
    look.color !== (style?.color ?? 'auto') && `<w:color w:val="${look.color}"/>`,
    look.size !== style?.size && `<w:sz w:val="${look.size}"/><w:szCs w:val="${look.size}"/>`,
  ]
    .filter(Boolean)
    .join('');
}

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
    xml += runXml(run, size, style, !!target);
  }
  return open ? `${xml}</w:hyperlink>` : xml;
}

function runXml(run: StyledRun, size: number, style: WordLook, isLink: boolean): string {
  const look = lookOf(run, size);
  const properties = isLink
    ? `<w:rStyle w:val="Hyperlink"/>${lookXml({ ...look, color: style.color }, style)}`
    : lookXml(look, style);
  const all = run.script ? `${properties}<w:vertAlign w:val="${run.script}script"/>` : properties;
  return `<w:r>${all && `<w:rPr>${all}</w:rPr>`}${runTextXml(run.text)}</w:r>`;
}

export const runTextXml = (text: string) =>
  text
    .split(/([\t\n])/)
    .map(part => BREAKS[part] ?? (part && `<w:t xml:space="preserve">${escapeXml(part)}</w:t>`))
    .join('');

const BREAKS: Readonly<Record<string, string>> = { '\t': '<w:tab/>', '\n': '<w:br/>' };
