import { asciiUrl, isSafeUrl } from '../../document/addresses';
import { twips } from '../../officePackages/officeUnits';
import { LINK_COLOR } from '../pages/windowsLook';
import type { Note, StyledRun } from '../structure/exportStructure';
import { SINGLE } from '../structure/places/lineRoom';
import type { RtfTables } from './rtfTables';
import { halfPoints, rtfEscape } from './rtfText';

/** Neighbours that lead to the same address are one link. */
export function runsRtf(tables: RtfTables, runs: readonly StyledRun[], size: number): string {
  let [rtf, open] = ['', ''];
  for (const run of runs) {
    const address = run.link ? asciiUrl(run.link) : '';
    const target = isSafeUrl(address) ? address : '';
    if (target !== open) {
      rtf += `${open && '}}}'}${target && `{\\field{\\*\\fldinst{HYPERLINK "${target}"}}{\\fldrslt{`}`;
      open = target;
    }
    rtf += runRtf(tables, run, size, target !== '');
  }
  return open ? `${rtf}}}}` : rtf;
}

function runRtf(tables: RtfTables, run: StyledRun, size: number, isLink: boolean): string {
  const color = tables.color(isLink ? LINK_COLOR : run.color);
  const look = [
    `\\f${tables.font(run.font)}\\fs${halfPoints(run.size ?? size)}`,
    run.bold && '\\b',
    run.italic && '\\i',
    run.spacing && `\\expndtw${twips(run.spacing)}`,
    run.script && `\\${run.script}`,
    color > 0 && `\\cf${color}`,
    isLink && '\\ul',
  ];
  const start = look.filter(Boolean).join('');
  return run.note ? noteRtf(tables, run.note, start) : `{${start} ${rtfEscape(run.text)}}`;
}

/** The sign that leads to a footnote, and the note, which begins with it. */
function noteRtf(tables: RtfTables, note: Note, look: string): string {
  const mark = tables.noteNumbers === 'own' ? ` ${rtfEscape(note.mark)}` : '\\chftn';
  const start = tables.paragraph({ ...note, pitch: SINGLE });
  return `{${look}${mark}{\\footnote${start}{\\super${mark}}${runsRtf(tables, note.runs, note.size)}}}`;
}
