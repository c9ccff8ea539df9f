import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { fieldsMeant } from '../../../../core/forms/calculation/calculationOrder';
import { type ChosenCalculation, dependencies } from '../../../../core/forms/calculation/fieldCalculation';
import { formulaError, formulaName } from '../../../../core/forms/calculation/formula';
import type { Operation } from '../../../../core/forms/calculation/operations';
import { DEFAULT_NUMBER_FORMAT, type NumberFormat } from '../../../../core/forms/formats/fieldFormats';
import { t, ts } from '../../../i18n';
import { Checkbox, Field, type Option, optionsOf, Select, Trouble } from '../../kit/controls/fields';
import { FieldTicks } from './FieldTicks';
import { NumberFormatFields } from './NumberFormatFields';

type Kind = ChosenCalculation['kind'];

const CALC_LABELS: Readonly<Record<Operation, string>> = {
  sum: t('Somme'),
  product: t('Produit'),
  average: ts('Moyenne', 'Moyenne (de champs)'),
  min: t('Minimum'),
  max: t('Maximum'),
};
const FUNCTIONS: readonly Option<Kind>[] = [
  ...optionsOf(CALC_LABELS).map(({ value, label }) => ({ value, label: t('{x} des champs choisis', { x: label }) })),
  { value: 'formula', label: t('Formule (+ − × ÷, parenthèses)') },
];

/** Of thousands of fields, those that a hint names. */
const MOST_NAMED = 40;

interface CalculationEditorProps {
  /** Absent where the file's own script stays, or where there is none. */
  calculation: ChosenCalculation | null | undefined;
  format: NumberFormat | null | undefined;
  /** The file calculates it by a script of its author's. */
  keepable: boolean;
  /** Of the other fields. */
  fieldNames: readonly string[];
  onChange(calculation: ChosenCalculation | null | undefined, format: NumberFormat | null | undefined): void;
  /** What takes its place in a field that one fills in. */
  otherwise: ReactNode;
}

export function CalculationEditor(props: CalculationEditorProps) {
  const { calculation, format, keepable, fieldNames, onChange, otherwise } = props;
  /** Of before it was switched off. */
  const [before, setBefore] = useState<ChosenCalculation>({ kind: 'sum', fields: [] });
  const isKept = calculation === undefined && keepable;
  const present = format ?? DEFAULT_NUMBER_FORMAT;
  const change = (changed: ChosenCalculation) => onChange(changed, present);

  function choose(kind: Kind | 'keep') {
    const fields = calculation && 'fields' in calculation ? calculation.fields : [];
    if (kind === 'keep') onChange(undefined, undefined);
    else change(kind === 'formula' ? { kind, expression: fields.map(formulaName).join(' + ') } : { kind, fields });
  }
  return (
    <>
      <Checkbox
        label={t('Champ calculé (rempli automatiquement à partir d’autres champs)')}
        checked={!!calculation || isKept}
        onChange={on => {
          if (calculation) setBefore(calculation);
          if (!on) onChange(null, null);
          else if (keepable) choose('keep');
          else change(before);
        }}
      />
      {calculation || isKept ? (
        <Select
          label={t('Calcul')}
          value={calculation?.kind ?? 'keep'}
          options={[
            ...(keepable ? [{ value: 'keep' as const, label: t('Script d’origine (gardé)') }] : []),
            ...FUNCTIONS,
          ]}
          onChange={choose}
        />
      ) : (
        otherwise
      )}
      {calculation && (
        <>
          {calculation.kind === 'formula' ? (
            <Formula expression={calculation.expression} fieldNames={fieldNames} onChange={change} />
          ) : (
            <FieldTicks
              label={t('Calcul')}
              names={fieldNames}
              chosen={calculation.fields}
              onChange={fields => change({ kind: calculation.kind, fields })}
            />
          )}
          <NumberFormatFields format={present} onChange={format => onChange(calculation, format)} />
          <Messages calculation={calculation} fieldNames={fieldNames} />
        </>
      )}
    </>
  );
}

interface FormulaProps {
  expression: string;
  fieldNames: readonly string[];
  onChange(calculation: ChosenCalculation): void;
}

/** Names with spaces are mostly typed as they are. */
function formulaTrouble(expression: string, fieldNames: readonly string[]) {
  const error = formulaError(expression);
  // "Prix 20" comes after "Prix 2".
  const misread = error && fieldNames.findLast(name => formulaName(name) !== name && expression.includes(name));
  return misread ? t('Écrivez ce champ ainsi : {name}', { name: formulaName(misread) }) : error;
}

/** Formulas have a point in their numbers, where one is used to a comma. */
function pointForComma(event: KeyboardEvent<HTMLInputElement>) {
  const { value, selectionStart } = event.currentTarget;
  if (event.key !== ',' || !/(?:^|[\s+*/()-])\d+$/.test(value.slice(0, selectionStart ?? undefined))) return;
  event.preventDefault();
  document.execCommand('insertText', false, '.');
}

function Formula({ expression, fieldNames, onChange }: FormulaProps) {
  const trouble = formulaTrouble(expression, fieldNames);
  const named = fieldNames.slice(0, MOST_NAMED).map(formulaName).join(', ');
  const names = fieldNames.length > MOST_NAMED ? `${named}…` : named;
  return (
    <>
      <Field label={t('Formule')} error={trouble}>
        <input
          placeholder={t('qte * prix - remise')}
          aria-invalid={!!trouble}
          value={expression}
          onChange={event => onChange({ kind: 'formula', expression: event.target.value })}
          onKeyDown={pointForComma}
        />
      </Field>
      <p className="hint">
        {t('Noms de champs, nombres, + - * / et parenthèses. Espace dans un nom : précédez-la de « \\ ». Champs :')}{' '}
        {names || t('aucun')}.
      </p>
    </>
  );
}

function Messages({ calculation, fieldNames }: { calculation: ChosenCalculation; fieldNames: readonly string[] }) {
  const meant = fieldsMeant(fieldNames);
  const missing = dependencies(calculation).filter(name => !meant(name).length);
  if ('fields' in calculation && !calculation.fields.length)
    return <Trouble>{t('Choisissez au moins un champ.')}</Trouble>;
  if (!missing.length) return null;
  return (
    <p className="trouble" role="status">
      {t('Champ(s) introuvable(s) :')} {missing.join(', ')} {t('(vaut 0).')}
    </p>
  );
}
