// The grounds that are written on covers. All tabs share them.
import { type CodeSet, CRPA_CODES, readCodeSets } from '../../../../core/redaction/codeSets';
import { t } from '../../../i18n';
import { readStoredJson, writeStoredJson } from '../../../state/storage/storage';

const CODES_KEY = 'quorvin-pdf.redaction-codes';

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
