import { clamp } from '../../shared/clamp';
import { isRecord } from '../../shared/json';
import { numberOr } from '../document/soundValues';

/** How a scanner is to work when it shows no dialog of its own. */
export interface ScannerSettings {
  dpi: number;
  color: 'color' | 'gray' | 'bw';
  paper: 'a4' | 'a5' | 'letter' | 'legal' | 'bed';
  source: 'flatbed' | 'feeder' | 'duplex';
  /** In per cent, from -100 to 100. With 0 the driver decides. */
  brightness: number;
  contrast: number;
}

export const DEFAULT_SCANNER_SETTINGS: ScannerSettings = {
  dpi: 300,
  color: 'color',
  paper: 'a4',
  source: 'flatbed',
  brightness: 0,
  contrast: 0,
};

/** In millimetres, width and height. "bed" is all that the scanner reaches. */
export const SCAN_PAPERS: Readonly<Record<ScannerSettings['paper'], readonly [number, number] | undefined>> = {
  a4: [210, 297],
  a5: [148, 210],
  letter: [215.9, 279.4],
  legal: [215.9, 355.6],
  bed: undefined,
};

/** The resolutions that are offered, in pixels per inch. */
export const SCAN_RESOLUTIONS: readonly number[] = [100, 150, 200, 300, 400, 600];

const COLORS = ['color', 'gray', 'bw'] as const;
const PAPERS = ['a4', 'a5', 'letter', 'legal', 'bed'] as const;
const SOURCES = ['flatbed', 'feeder', 'duplex'] as const;

/** Complete settings, whatever was stored or sent: a number comes into its range, all else takes its default. */
export function normalizeScannerSettings(raw: unknown): ScannerSettings {
  const { dpi, color, paper, source, brightness, contrast } = isRecord(raw) ? raw : {};
  const usual = DEFAULT_SCANNER_SETTINGS;
  const number = (value: unknown, least: number, most: number, usual: number) =>
    Math.round(clamp(numberOr(value, usual), least, most));
  const word = <Word extends string>(value: unknown, words: readonly Word[], usual: Word) =>
    words.find(known => known === value) ?? usual;
  return {
    dpi: number(dpi, 50, 1200, usual.dpi),
    color: word(color, COLORS, usual.color),
    paper: word(paper, PAPERS, usual.paper),
    source: word(source, SOURCES, usual.source),
    brightness: number(brightness, -100, 100, usual.brightness),
    contrast: number(contrast, -100, 100, usual.contrast),
  };
}
