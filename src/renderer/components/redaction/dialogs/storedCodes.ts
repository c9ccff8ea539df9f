// The grounds that are written on covers. All tabs share them.
import { type CodeSet, CRPA_CODES, readCodeSets } from '../../../../core/redaction/codeSets';
import { t } from '../../../i18n';
import { storedValue } from '../../../state/storage/shelf';

const builtIn = (): CodeSet => ({
  name: t(CRPA_CODES.name),
  codes: CRPA_CODES.codes.map(({ code, label }) => ({ code, label: t(label) })),
});

/** Earlier versions let several sets have one name. */
function distinct(sets: readonly CodeSet[]): CodeSet[] {
  const taken = new Set<string>();
  return sets.map(set => {
    let { name } = set;
    for (let n = 2; taken.has(name); n++) name = `${set.name} (${n})`;
    taken.add(name);
    return { ...set, name };
  });
}

/** The built-in set, which is never stored, and the user's own. */
function readSets(stored: unknown): CodeSet[] {
  const first = builtIn();
  return [first, ...distinct(readCodeSets(stored).filter(({ name }) => name !== first.name))];
}

export const {
  load: loadCodeSets,
  useValue: useCodeSets,
  change: changeCodeSets,
} = storedValue('quorvin-pdf.redaction-codes', readSets, ([, ...own]) => own);
