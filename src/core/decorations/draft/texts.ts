import type { BandTexts, HeaderFooterBands } from '../headerFooter';
import { LONGEST_TEMPLATE } from '../storedDecorations';
import { changeSection, type HeaderFooterDraft, isLinked, ownTexts, type Slot, shownBands } from './draft';

export function setText(draft: HeaderFooterDraft, { band, side }: Slot, text: string): HeaderFooterDraft {
  if (isLinked(draft)) return draft;
  const { variant } = draft;
  const bands = shownBands(draft);
  const changed = { [band]: { ...bands[band], [side]: text.slice(0, LONGEST_TEMPLATE) } };
  const ofVariant = variant !== 'usual' && ownTexts(draft)[variant];
  return changeSection(draft, ofVariant ? { [variant]: { ...ofVariant, ...changed } } : changed);
}

/** At the end of the text. */
export const insertToken = (draft: HeaderFooterDraft, slot: Slot, token: string) =>
  setText(draft, slot, shownBands(draft)[slot.band][slot.side] + token);

/** A first page begins with the usual texts. Even pages do so as well, with what stands outside in a book still outside. */
export function setVariant(draft: HeaderFooterDraft, variant: 'firstPage' | 'evenPages', on: boolean) {
  const { header, footer } = ownTexts(draft);
  const bands: HeaderFooterBands =
    variant === 'evenPages' ? { header: mirrored(header), footer: mirrored(footer) } : { header, footer };
  return { ...changeSection(draft, { [variant]: on ? bands : null }), variant: on ? variant : ('usual' as const) };
}

const mirrored = ({ left, center, right }: BandTexts): BandTexts => ({ left: right, center, right: left });
