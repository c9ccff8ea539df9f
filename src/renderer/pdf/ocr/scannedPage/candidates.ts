import { GENERICS } from '../../../../core/systemFonts/screenFont';
import { penOf } from '../../pictures/canvas';

/** What offices write with, on the computers that scans come from. Of two that look alike, the first is taken. */
const CANDIDATES = [
  'Arial',
  'Calibri',
  'Times New Roman',
  'Verdana',
  'Tahoma',
  'Segoe UI',
  'Courier New',
  'Georgia',
  'Cambria',
  'Trebuchet MS',
  'Century Gothic',
  'Garamond',
  'Book Antiqua',
  'Palatino Linotype',
  'Arial Narrow',
  'Candara',
  'Corbel',
  'Franklin Gothic Medium',
  'Microsoft Sans Serif',
  'Lucida Sans Unicode',
  'Consolas',
];

/** Letters of very different widths. */
const SAMPLE = 'mmmmmmmmmmlli WwQ@ 0123456789';

/** A family by the name that it is found under, and what draws it. */
export interface Candidate {
  name: string;
  css: string;
}

/** Where none is installed, there is still what stands in for the standard ones. */
const STAND_INS: readonly Candidate[] = [
  { name: 'Arial', css: 'sans-serif' },
  { name: 'Times New Roman', css: 'serif' },
  { name: 'Courier New', css: 'monospace' },
];

function findCandidates(): readonly Candidate[] {
  const pen = penOf(new OffscreenCanvas(1, 1));
  const widthIn = (families: string) => {
    pen.font = `72px ${families}`;
    return pen.measureText(SAMPLE).width;
  };
  const isInstalled = (family: string) =>
    GENERICS.some(generic => Math.abs(widthIn(`"${family}", ${generic}`) - widthIn(generic)) > 0.5);
  const installed = CANDIDATES.filter(isInstalled).map(name => ({ name, css: `"${name}"` }));
  return installed.length ? installed : STAND_INS;
}

let found: readonly Candidate[] | undefined;
export const candidates = () => (found ??= findCandidates());
