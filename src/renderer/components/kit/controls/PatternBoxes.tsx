import { REDACT_PATTERNS, type RedactPatternId } from '../../../../core/search/redactPatterns';
import { t } from '../../../i18n';
import { Checkbox } from './fields';

interface PatternBoxesProps<Id> {
  chosen: readonly Id[];
  onChange(chosen: (Id | RedactPatternId)[]): void;
}

/** What can be looked for by its form, such as telephone numbers: a box for each, without a frame. */
export function PatternBoxes<Id extends string>({ chosen, onChange }: PatternBoxesProps<Id>) {
  const ids: readonly string[] = chosen;
  const others = (id: string) => chosen.filter(pattern => pattern !== id);
  return REDACT_PATTERNS.map(({ id, label, example }) => (
    <Checkbox
      key={id}
      label={t(label)}
      title={`${t('Exemple :')} ${example}`}
      checked={ids.includes(id)}
      onChange={on => onChange(on ? [...others(id), id] : others(id))}
    />
  ));
}
