import { clamp } from '../../../shared/clamp';
import { isRecord, oneOf, parseJson, readFields } from '../../../shared/json';
import { pageSetting } from '../storage/pageSetting';

/** How pages are drawn on the screen; never in print or in an export. */
export interface RenderPrefs {
  /** Every stroke is one pixel wide. */
  thinLines: boolean;
  smoothImages: boolean;
  textSmoothing: 'screen' | 'none' | 'lcd';
  smoothLines: boolean;
  /** Text lower than `greekPixels` is shown as grey bars. */
  greekText: boolean;
  greekPixels: number;
}

export const DEFAULT_RENDER_PREFS: Readonly<RenderPrefs> = {
  thinLines: false,
  smoothImages: true,
  textSmoothing: 'screen',
  smoothLines: true,
  greekText: false,
  greekPixels: 6,
};

export function parseRenderPrefs(stored?: string): RenderPrefs {
  const record = parseJson(stored);
  const pixels = Number(isRecord(record) && record.greekPixels);
  return {
    ...readFields(record, DEFAULT_RENDER_PREFS, { textSmoothing: oneOf(['none', 'lcd']) }),
    greekPixels: pixels > 0 && pixels < Infinity ? clamp(Math.round(pixels), 2, 40) : DEFAULT_RENDER_PREFS.greekPixels,
  };
}

export const { useValue: useRenderPrefs, set: setRenderPrefs } = pageSetting('ostrel.rendu', parseRenderPrefs);

/** Whether the user wants what one drawing of the engine can't give. */
export const needsLayers = (prefs: RenderPrefs) =>
  prefs.textSmoothing !== 'screen' || !prefs.smoothLines || prefs.greekText;
