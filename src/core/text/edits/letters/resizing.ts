import type { EditStyle } from '../textEdit';

const KEYS: readonly (keyof EditStyle)[] = [
  'family',
  'fontName',
  'bold',
  'italic',
  'size',
  'script',
  'isLevel',
  'hScale',
  'charSpacing',
];

/** Letters with it need to be measured anew. A colour or an underline doesn't move anything. */
export const isResizing = (style: EditStyle) => KEYS.some(key => style[key] !== undefined);
