/*
 * Puts watermark settings, or header and footer settings, into one short line of text; the
 * header's left, center and right come before the footer's, and blank ones are dropped.
 */
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import type { WatermarkSettings } from '../../../core/decorations/watermark';
import { t } from '../../i18n';

export const watermarkSummary = ({ kind, text }: WatermarkSettings) =>
  kind === 'image' ? t('image') : t('« {label} »', { label: text });

/** Empty for one that only leaves room. */
export const headerFooterSummary = ({ header, footer }: HeaderFooterSettings) =>
  [header, footer]
    .flatMap(({ left, center, right }) => [left, center, right])
    .flatMap(text => text.trim() || [])
    .join(' · ');
