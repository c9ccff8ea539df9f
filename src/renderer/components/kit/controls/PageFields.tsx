import type { ReactNode } from 'react';
import {
  chosenPages,
  type PageChoice,
  type PageOffer,
  type Parity,
  type Which,
} from '../../../../core/pages/pageChoice';
import { t } from '../../../i18n';
import { selectOnEntry } from '../keys/focus';
import { optionsOf, RadioGroup, type RadioOption, Select, Trouble } from './fields';

interface PageFieldsProps<More extends string> {
  /** The question, for screen readers: a heading stands above it. */
  label: string;
  offer: PageOffer;
  value: PageChoice<More>;
  onChange(change: Partial<PageChoice<More>>): void;
  /** What the dialog lets one choose; a text where it has a name of its own for it. A range alone is a plain field. */
  choices: Partial<Record<Which, string | true>>;
  /** The name of the range's field, for screen readers. */
  rangeLabel?: string;
  /** The range has the focus at first. */
  autoFocus?: boolean;
  /** Choices that only this dialog has. */
  more?: readonly RadioOption<More>[];
  /** With a choice between odd and even pages. */
  parity?: boolean | ParityNames;
  /** In place of the count of pages, where the dialog knows more of them. */
  outcome?: ReactNode;
}

interface ParityNames extends Record<Parity, string> {
  label: string;
}

const PARITY: ParityNames = {
  label: t('Parmi elles'),
  all: t('toutes'),
  odd: t('les impaires'),
  even: t('les paires'),
};

/** "Which pages?", with one way to write a range. `chosenPages` tells which they are, and why there are none. */
export function PageFields<More extends string = never>(props: PageFieldsProps<More>) {
  const { label, offer, value, onChange, choices, rangeLabel, autoFocus, more = [], parity, outcome } = props;
  const { pageCount, current, selected } = offer;
  const { pages, error } = chosenPages(value, offer);
  const names: Record<Which, string> = {
    all: pageCount ? t('Toutes ({pageCount})', { pageCount }) : t('Toutes'),
    current: t('Page affichée ({x})', { x: current }),
    selected: t('Pages sélectionnées ({x})', { x: selected.length }),
    range: t('Pages'),
  };
  const own = ({ which, beside, disabled }: { which: Which; beside?: ReactNode; disabled?: boolean }) => {
    const name = choices[which];
    return name ? [{ value: which, label: name === true ? names[which] : name, beside, disabled }] : [];
  };
  const field = (
    <input
      type="text"
      className="page-range"
      // biome-ignore lint/a11y/noAutofocus: the first thing to fill in
      autoFocus={autoFocus}
      aria-label={rangeLabel ?? t('Plage de pages')}
      aria-invalid={!!error}
      placeholder={t('ex. 1-3, 8, 10-')}
      value={value.range}
      onFocus={selectOnEntry}
      onClick={() => onChange({ which: 'range' })}
      onChange={({ target }) => onChange({ which: 'range', range: target.value })}
    />
  );
  const options: RadioOption<Which | More>[] = [
    ...own({ which: 'all' }),
    ...own({ which: 'current' }),
    ...own({ which: 'selected', disabled: selected.length === 0 }),
    ...own({ which: 'range', beside: field }),
    ...more,
  ];
  const told = outcome || (pageCount > 0 && t('{count} page(s).', { count: pages.length }));
  const { label: parityLabel, ...parities } = typeof parity === 'object' ? parity : PARITY;

  return (
    <div className="field">
      {options.length > 1 ? (
        <RadioGroup label={label} value={value.which} options={options} onChange={which => onChange({ which })} />
      ) : (
        // biome-ignore lint/a11y/noLabelWithoutControl: it holds the field
        <label>
          <span>{label}</span>
          {field}
        </label>
      )}
      {parity && (
        <Select
          label={parityLabel}
          value={value.parity}
          options={optionsOf<Parity>(parities)}
          onChange={parity => onChange({ parity })}
        />
      )}
      <Trouble>{error}</Trouble>
      {!error && told && (
        <p className="hint" role="status">
          {told}
        </p>
      )}
    </div>
  );
}
