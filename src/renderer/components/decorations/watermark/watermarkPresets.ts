import { DEFAULT_WATERMARK, type WatermarkSettings } from '../../../../core/decorations/watermark';
import type { Rgb } from '../../../../core/document/color';
import { t, ts } from '../../../i18n';

interface WatermarkPreset {
  label: string;
  text: string;
  color: Rgb;
}

/** Texts that offices put on their documents: French in every language, but for a draft's. */
export const WATERMARK_PRESETS: readonly WatermarkPreset[] = [
  { label: t('Copie interdite'), text: 'COPIE INTERDITE', color: [0.75, 0.1, 0.1] },
  { label: t('Ébauche'), text: t('ÉBAUCHE'), color: [0.3, 0.3, 0.3] },
  { label: ts('Extrait', 'Extrait (d’un document)'), text: 'EXTRAIT', color: [0.1, 0.3, 0.6] },
  { label: t('Confidentiel'), text: 'CONFIDENTIEL', color: [0.75, 0.1, 0.1] },
];

/** The text and the colour of a preset; all else stays as it is. */
export const withPreset = (
  { text, color }: WatermarkPreset,
  present: WatermarkSettings = DEFAULT_WATERMARK,
): WatermarkSettings => ({ ...present, kind: 'text', text, color });
