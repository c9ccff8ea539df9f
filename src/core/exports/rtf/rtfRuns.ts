import { asciiUrl, isSafeUrl } from '../../document/addresses';
import { LINK_COLOR } from '../pages/windowsLook';
import type { StyledRun } from '../structure/exportStructure';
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
    run.script && `\\${run.script}`,
    color > 0 && `\\cf${color}`,
    isLink && '\\ul',
  ];
  return `{${look.filter(Boolean).join('')} ${rtfEscape(run.text)}}`;
}
