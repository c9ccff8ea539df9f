/*
 * Holds the colours on offer and picks a tool's first one from among them.
 */
import type { NamedColor, Rgb } from '../geometry/color';
import { french } from '../i18n';

/**
 * These three are shared by `PALETTE` and `defaultColorFor`: changing one here changes both, so a
 * default stays among the colours offered.
 */
const YELLOW: Rgb = [1, 0.85, 0.1];
const RED: Rgb = [0.85, 0.15, 0.1];
const BLACK: Rgb = [0.1, 0.1, 0.1];

/** The colours offered for comments. */
export const PALETTE: readonly NamedColor[] = [
  { name: french('Jaune'), color: YELLOW },
  { name: french('Vert'), color: [0.3, 0.8, 0.3] },
  { name: french('Bleu'), color: [0.2, 0.45, 0.9] },
  { name: french('Rouge'), color: RED },
  { name: french('Orange'), color: [1, 0.55, 0.1] },
  { name: french('Violet'), color: [0.55, 0.3, 0.8] },
  { name: french('Noir'), color: BLACK },
];

/** What a tool draws with until the user chooses. */
export const defaultColorFor = (tool: string): Rgb =>
  ['highlight', 'highlightArea', 'note'].includes(tool) ? YELLOW : tool === 'freetext' ? BLACK : RED;
