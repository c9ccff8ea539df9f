/*
 * Edits how the files of a split are named, inside a fold whose open state is itself part of the
 * choice. Folding changes `named` alone, so what was typed is kept and shows again when the fold
 * is reopened.
 */
import { t } from '../../../i18n';
import { Fold } from '../../kit/controls/Fold';
import { Field, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import type { SplitChoice } from './splitChoice';

/**
 * The value 0 is shown as "auto"; the others show their own number.
 */
const DIGITS = [0, 1, 2, 3, 4, 5].map(value => ({ value, label: value ? `${value}` : t('auto') }));

interface PartNamesProps {
  choice: SplitChoice;
  onChange(change: Partial<SplitChoice>): void;
}

/** Open, it names the parts; closed, they have the usual names. */
export function PartNames({ choice: { named, naming }, onChange }: PartNamesProps) {
  // The owner merges only the top level of the choice. Sending { naming: { prefix } } alone would
  // lose the suffix, digits, start and step, so the whole `naming` goes up each time.
  const change = (fields: Partial<SplitChoice['naming']>) => onChange({ naming: { ...naming, ...fields } });
  return (
    <Fold className="split-names" title={t('Noms des fichiers')} open={named} onOpen={named => onChange({ named })}>
      <Row>
        <Field label={t('Préfixe')}>
          <input value={naming.prefix} onChange={event => change({ prefix: event.target.value })} />
        </Field>
        <Field label={t('Suffixe')}>
          <input value={naming.suffix} onChange={event => change({ suffix: event.target.value })} />
        </Field>
        <Field label={t('Chiffres')}>
          <Select value={naming.digits} options={DIGITS} onChange={digits => change({ digits })} />
        </Field>
        <Field label={t('Premier numéro')}>
          <NumberField value={naming.start} min={0} onChange={start => change({ start })} />
        </Field>
        <Field label={t('Pas')}>
          <NumberField value={naming.step} min={1} onChange={step => change({ step })} />
        </Field>
      </Row>
    </Fold>
  );
}
