import type { Rgb } from '../document/color';
import { french, t } from '../i18n';
import { DEFAULT_WATERMARK, type WatermarkSettings } from './watermark';

interface WatermarkPreset {
  label: string;
  text: string;
  color: Rgb;
}

/** Texts that offices put on their documents. They are French in every language, but for a draft's. */
export const WATERMARK_PRESETS: readonly WatermarkPreset[] = [
  { label: french('Copie interdite'), text: 'COPIE INTERDITE', color: [0.75, 0.1, 0.1] },
  {
    label: french('Ébauche'),
    get text() {
      return t('ÉBAUCHE');
    },
    color: [0.3, 0.3, 0.3],
  },
  { label: french('Extrait'), text: 'EXTRAIT', color: [0.1, 0.3, 0.6] },
  { label: french('Confidentiel'), text: 'CONFIDENTIEL', color: [0.75, 0.1, 0.1] },
];

/** The text and the colour of a preset; all else stays as it is. */
export const withPreset = (
  { text, color }: WatermarkPreset,
  present: WatermarkSettings = DEFAULT_WATERMARK,
): WatermarkSettings => ({ ...present, kind: 'text', text, color });
