// How covers look that no document has a style for, and the grounds that are written on them. All tabs share both.
import type { DocumentExtras } from '../../core/document/extras';
import { type CodeSet, CRPA_CODES, readCodeSets } from '../../core/redaction/codeSets';
import { soundStyle } from '../../core/redaction/soundZones';
import type { RedactionStyle } from '../../core/redaction/zones';
import { t } from '../i18n';
import { defineSlice } from '../window/slices';
import { readStoredJson, writeStoredJson } from './storage';

export const redactionDialogs = defineSlice({ open: null as 'style' | 'pages' | null });

const STYLE_KEY = 'quorvin-pdf.redaction-style';
const CODES_KEY = 'quorvin-pdf.redaction-codes';

/** The one chosen last. */
export const loadRedactionStyle = (): RedactionStyle => soundStyle(readStoredJson(STYLE_KEY));
export const saveRedactionStyle = (style: RedactionStyle) => writeStoredJson(STYLE_KEY, style);

export const redactionStyleOf = ({ redactionStyle }: Pick<DocumentExtras, 'redactionStyle'>) =>
  redactionStyle ?? loadRedactionStyle();

const builtIn = (): CodeSet => ({
  name: t(CRPA_CODES.name),
  codes: CRPA_CODES.codes.map(({ code, label }) => ({ code, label: t(label) })),
});

/** The built-in set, which is never stored, and the user's own. */
export function loadCodeSets(): CodeSet[] {
  const first = builtIn();
  return [first, ...readCodeSets(readStoredJson(CODES_KEY)).filter(({ name }) => name !== first.name)];
}

export const saveCodeSets = ([, ...own]: readonly CodeSet[]) => writeStoredJson(CODES_KEY, own);
