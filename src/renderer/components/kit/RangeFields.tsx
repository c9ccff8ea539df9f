import type { PageRange } from '../../../core/decorations/pageRange';
import { compact } from '../../../shared/compact';
import { t, ts } from '../../i18n';
import { type Option, Row, Select } from './fields';
import { NumberField } from './NumberField';

const PARITIES: Option<PageRange['parity']>[] = [
  { value: undefined, label: t('toutes') },
  { value: 'odd', label: t('impaires') },
  { value: 'even', label: t('paires') },
];

export function RangeFields({ value, onChange }: { value: PageRange; onChange(range: PageRange): void }) {
  const change = (part: Partial<PageRange>) => onChange(compact({ ...value, ...part }));
  return (
    <Row role="group" aria-label={t('Pages')}>
      {t('Pages')}
      <label>
        {ts('de', 'de (première page)')}
        <NumberField min={1} value={value.from} onChange={from => change({ from })} />
      </label>
      <label>
        {ts('à', 'à (dernière page)')}
        <NumberField min={0} value={value.to} onChange={to => change({ to })} />
      </label>
      <span className="hint">{t("(0 = jusqu'à la fin)")}</span>
      <Select
        aria-label={t('Pages paires ou impaires')}
        value={value.parity}
        options={PARITIES}
        onChange={parity => change({ parity })}
      />
    </Row>
  );
}
