/*
 * Edits how a number is written and shows -1234.5 in that format as a sample. Nothing is stored
 * here: each control builds a whole new format from the one it was given and hands it up, and the
 * sample follows when that format comes back.
 */
import { useRef } from 'react';
import type { NumberFormat } from '../../../../core/forms/formats/fieldFormats';
import { formatNumber } from '../../../../core/forms/formats/formatNumber';
import { t } from '../../../i18n';
import { Field, Select } from '../../kit/controls/fields';
import { numberText } from '../../kit/controls/listOptions';
import { Proposals } from '../../kit/controls/Proposals';
import { PROPOSING } from '../../kit/keys/focus';

/**
 * The format stores the values, not the places in this list: entries may change their order, but
 * not their numbers.
 */
const SEPARATORS = [
  { value: 2, label: '1.234,56' },
  { value: 3, label: '1234,56' },
  { value: 0, label: '1,234.56' },
  { value: 1, label: '1234.56' },
  { value: 4, label: "1'234.56" },
];

/** By the number that scripts have for them. */
const NEGATIVES = [
  t('signe moins : -1 234,56'),
  t('en rouge : -1 234,56'),
  t('entre parenthèses : (1 234,56)'),
  t('en rouge, entre parenthèses'),
].map((label, value) => ({ value, label }));

/**
 * The values are those of `currencyBefore`.
 */
const PLACES = [
  { value: false, label: t('après le nombre') },
  { value: true, label: t('avant le nombre') },
];

/**
 * Proposals only: any other symbol can be typed.
 */
const SYMBOLS = ['€', '$', '£', 'CHF', '%'];

interface NumberFormatFieldsProps {
  format: NumberFormat;
  onChange(format: NumberFormat): void;
}

export function NumberFormatFields({ format, onChange }: NumberFormatFieldsProps) {
  const symbol = useRef<HTMLInputElement>(null);
  // The change is spread last, so it wins over the old value while the other properties stay.
  const change = (changed: Partial<NumberFormat>) => onChange({ ...format, ...changed });
  const { decimals, separators, parentheses, red, currency, currencyBefore } = format;
  // A format may come with more decimals than are offered, and the select needs an entry for its
  // value. With 6 the list is 0, 1, 2, 3, 4, 6; with 2 the set drops the double.
  const decimalsOffered = [...new Set([0, 1, 2, 3, 4, decimals])];
  // Typed and proposed symbols both pass here. Blanks alone become an empty symbol, which also
  // hides the choice of its place.
  const write = (text: string) => change({ currency: text.trim() });
  function changeNegative(style: number) {
    // The style is 2 for parentheses plus 1 for red, the same sum that the select shows. So 3
    // gives both, 1 gives red with a minus sign, and 2 gives parentheses alone. `red` is taken out
    // first because it is left absent, not set to false, when the number is not red.
    const { red: _before, ...others } = format;
    onChange({ ...others, parentheses: style >= 2, ...(style % 2 === 1 && { red: true }) });
  }
  return (
    <>
      <div className="number-format">
        <Field label={t('Décimales')}>
          <Select
            value={decimals}
            options={decimalsOffered.map(value => ({ value, label: numberText(value) }))}
            onChange={decimals => change({ decimals })}
          />
        </Field>
        <Field label={t('Séparateurs')}>
          <Select value={separators} options={SEPARATORS} onChange={separators => change({ separators })} />
        </Field>
        <Field label={t('Nombres négatifs')}>
          <Select value={(parentheses ? 2 : 0) + (red ? 1 : 0)} options={NEGATIVES} onChange={changeNegative} />
        </Field>
        <Field label={t('Symbole')}>
          <input
            {...PROPOSING}
            ref={symbol}
            placeholder={t('aucun')}
            value={currency}
            onChange={event => write(event.target.value)}
          />
          <Proposals field={symbol} text={currency} write={write} entries={SYMBOLS} byClick />
        </Field>
        {currency && (
          <Field label={t('Placé')}>
            <Select value={currencyBefore} options={PLACES} onChange={currencyBefore => change({ currencyBefore })} />
          </Field>
        )}
      </div>
      <p>
        {t('Exemple :')} <output className={red && 'negative'}>{formatNumber(-1234.5, format)}</output>
      </p>
    </>
  );
}
