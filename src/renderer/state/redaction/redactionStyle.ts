// How covers look that no document has a style for. All tabs share it.
import type { DocumentExtras } from '../../../core/document/extras';
import { soundStyle } from '../../../core/redaction/soundZones';
import type { RedactionStyle } from '../../../core/redaction/zones';
import { readStoredJson, writeStoredJson } from '../storage/storage';

const STYLE_KEY = 'quorvin-pdf.redaction-style';

/** The one chosen last. */
export const loadRedactionStyle = (): RedactionStyle => soundStyle(readStoredJson(STYLE_KEY));
export const saveRedactionStyle = (style: RedactionStyle) => writeStoredJson(STYLE_KEY, style);

export const redactionStyleOf = ({ redactionStyle }: Pick<DocumentExtras, 'redactionStyle'>) =>
  redactionStyle ?? loadRedactionStyle();
