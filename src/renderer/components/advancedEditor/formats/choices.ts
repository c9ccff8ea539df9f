/*
 * Holds the choices and labels shared by the ribbon, the dialogs and the styles pane. The labels
 * are looked up when the module loads, not at each render. Line heights outside the fixed list are
 * added at the end: 1.3 gives a sixth entry, whereas undefined is already the first and adds none.
 */
import type { CSSProperties } from 'react';
import type { ParagraphStyle } from '../../../../core/advancedEditor/textRules/paragraphStyles';
import { t } from '../../../i18n';
import type { Option } from '../../kit/controls/fields';
import { numberText } from '../../kit/controls/listOptions';
import { ALIGNMENTS } from '../../ribbonTabs/formatControls';
import type { Align } from './alignParagraph';

/**
 * The common alignments come first, followed by the two that also spread the last line.
 */
export const ALIGNS: readonly { value: Align; label: string }[] = [
  ...ALIGNMENTS,
  { value: 'distribute', label: t('Distribué') },
  { value: 'distributeChars', label: t('Distribution des caractères') },
];

/** Multiples of the size of the text; none for the spacing that the page has. */
const LINE_HEIGHTS: readonly (Option<number | undefined> & { label: string })[] = [
  { value: undefined, label: t('D’origine') },
  { value: 1, label: t('Simple') },
  { value: 1.15, label: numberText(1.15) },
  { value: 1.5, label: numberText(1.5) },
  { value: 2, label: t('Double') },
];

/** The present one is among them, though it comes from elsewhere. */
export const lineHeights = (present: number | undefined) =>
  LINE_HEIGHTS.some(({ value }) => value === present)
    ? LINE_HEIGHTS
    : [...LINE_HEIGHTS, { value: present, label: numberText(present ?? 0) }];

/**
 * Typed as a record over the built-in styles, so a new style without a label fails to compile.
 */
export const STYLE_LABELS: Readonly<Record<ParagraphStyle, string>> = {
  normal: t('Normal'),
  title: t('Titre'),
  subtitle: t('Sous-titre'),
  quote: t('Citation'),
};

/** In lists. */
export const STYLE_LOOKS: Readonly<Record<ParagraphStyle, CSSProperties>> = {
  normal: {},
  title: { fontSize: '1.4em', fontWeight: 700 },
  subtitle: { fontSize: '1.15em', fontWeight: 600 },
  quote: { fontStyle: 'italic' },
};
