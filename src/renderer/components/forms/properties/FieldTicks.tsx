import { useMemo } from 'react';
import { t } from '../../../i18n';
import { Checkbox } from '../../kit/controls/fields';
import { LongList } from '../../kit/lists/LongList';

interface FieldTicksProps {
  label: string;
  names: readonly string[];
  /** In the order in which they were ticked. */
  chosen: readonly string[];
  onChange(chosen: string[]): void;
}

/** Lists the chosen ones among the fields of the document, which may be thousands. */
export function FieldTicks({ label, names, chosen, onChange }: FieldTicksProps) {
  const rows = useMemo(() => names.map(name => ({ key: name, likelyHeight: 24 })), [names]);
  if (!names.length) return <p className="hint">{t('Aucun autre champ dans le document.')}</p>;
  return (
    <LongList
      role="group"
      aria-label={label}
      className="field-ticks"
      rows={rows}
      selectedKey={undefined}
      arrangement={null}
    >
      {({ key }) => (
        <Checkbox
          label={key}
          checked={chosen.includes(key)}
          onChange={on => onChange(on ? [...chosen, key] : chosen.filter(name => name !== key))}
        />
      )}
    </LongList>
  );
}
