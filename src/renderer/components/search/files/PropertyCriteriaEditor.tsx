import { isDateField, PROPERTY_FIELDS } from '../../../../core/search/criteria';
import type { PropertyCriterion, PropertyField } from '../../../../core/search/fileHits';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Row, Select } from '../../kit/controls/fields';

type Operator = PropertyCriterion['op'];
interface Condition {
  value: Operator;
  label: string;
}

const TEXT_OPS: readonly Condition[] = [
  { value: 'contains', label: t('contient') },
  { value: 'notContains', label: t('ne contient pas') },
  { value: 'equals', label: t('est') },
];
const DATE_OPS: readonly Condition[] = [
  { value: 'before', label: t('avant le') },
  { value: 'after', label: t('après le') },
  { value: 'equals', label: t('le') },
];
const FIELDS = PROPERTY_FIELDS.map(([value, label]) => ({ value, label: t(label) }));

interface PropertyCriteriaEditorProps {
  criteria: readonly PropertyCriterion[];
  onChange(criteria: PropertyCriterion[]): void;
}

/** Conditions on the properties of files. Those without a value ask for nothing. */
export function PropertyCriteriaEditor({ criteria, onChange }: PropertyCriteriaEditorProps) {
  const change = (index: number, changes: Partial<PropertyCriterion>) =>
    onChange(criteria.map((criterion, at) => (at === index ? { ...criterion, ...changes } : criterion)));

  function chooseField(index: number, field: PropertyField) {
    const isDate = isDateField(field);
    const keepsValue = isDate === isDateField(criteria[index]?.field ?? 'title');
    change(index, keepsValue ? { field } : { field, op: isDate ? 'before' : 'contains', value: '' });
  }

  return (
    <div className="property-criteria">
      {criteria.map(({ field, op, value, name = '' }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a condition is nothing but its place
        <Row key={index}>
          <Select
            aria-label={t('Propriété')}
            value={field}
            options={FIELDS}
            onChange={field => chooseField(index, field)}
          />
          {field === 'custom' && (
            <input
              className="property-name"
              aria-label={t('Nom de la propriété')}
              placeholder={t('nom (vide : toutes)')}
              value={name}
              onChange={({ target }) => change(index, { name: target.value })}
            />
          )}
          <Select
            aria-label={t('Condition')}
            value={op}
            options={isDateField(field) ? DATE_OPS : TEXT_OPS}
            onChange={op => change(index, { op })}
          />
          <input
            type={isDateField(field) ? 'date' : 'text'}
            aria-label={t('Valeur')}
            value={value}
            onChange={({ target }) => change(index, { value: target.value })}
          />
          <Button onClick={() => onChange(criteria.filter((_, at) => at !== index))}>{t('Retirer')}</Button>
        </Row>
      ))}
      <Button onClick={() => onChange([...criteria, { field: 'author', op: 'contains', value: '' }])}>
        {t('Ajouter un critère')}
      </Button>
    </div>
  );
}
