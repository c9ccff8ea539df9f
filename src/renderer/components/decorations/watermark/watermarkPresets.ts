import { DEFAULT_WATERMARK, type WatermarkSettings } from '../../../../core/decorations/watermark';
import type { Rgb } from '../../../../core/geometry/color';
import { t, ts } from '../../../i18n';

interface WatermarkPreset {
  label: string;
  text: string;
  color: Rgb;
}

const preset = (name: string, text: string, color: Rgb): WatermarkPreset => ({
  label: name.toUpperCase() === text ? name : `${name} (${text})`,
  text,
  color,
});

/** Texts that offices put on their documents: French in every language, but for a draft's. A label says which is written. */
export const WATERMARK_PRESETS: readonly WatermarkPreset[] = [
  preset(t('Copie interdite'), 'COPIE INTERDITE', [0.75, 0.1, 0.1]),
  preset(t('Ébauche'), t('ÉBAUCHE'), [0.3, 0.3, 0.3]),
  preset(ts('Extrait', 'Extrait (d’un document)'), 'EXTRAIT', [0.1, 0.3, 0.6]),
  preset(t('Confidentiel'), 'CONFIDENTIEL', [0.75, 0.1, 0.1]),
];

/** The text and the colour of a preset; all else stays as it is. */
export const withPreset = (
  { text, color }: WatermarkPreset,
  present: WatermarkSettings = DEFAULT_WATERMARK,
): WatermarkSettings => ({ ...present, kind: 'text', text, color });
