// How covers look, without what it takes to lay them out: a page needs this from its start.
import type { RedactionLook, RedactionStyle } from './zones';

/** Stands in copied text for what is redacted, or the sentence would read as if it were whole. */
export const BAR = '█████';

export const DEFAULT_REDACTION_STYLE: RedactionStyle = {
  fill: [0, 0, 0],
  text: '',
  textColor: [1, 1, 1],
  size: 0,
  align: 'center',
  repeat: false,
};

/** How a zone looks in a document of this style. */
export const zoneStyle = (style: RedactionStyle, look: RedactionLook | undefined): RedactionStyle => ({
  ...style,
  ...look,
});

/** What is written on a zone that has this text of its own, or none. */
export const zoneText = (style: RedactionStyle, own: string | undefined) => own?.trim() || style.text.trim();
