import type { Unit } from '../../../../core/geometry/lengths';
import { PAGE_FORMAT_LABELS } from '../../../../core/geometry/pageFormats';
import {
  DEFAULT_CUSTOM_PAPER,
  levelStyle,
  MOST_INDENT,
  MOST_TITLE,
  type TocOptions,
  type TocStyle,
} from '../../../../core/pages/toc/tocOptions';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { Checkbox, Field, optionsOf, RadioGroup, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { StyleFields } from './StyleFields';

type Leader = 'none' | 'dots' | NonNullable<TocOptions['leaderStyle']>;

const LEADERS = optionsOf<Leader>({
  none: t('Aucune'),
  dots: t('Points ……'),
  dashes: t('Tirets – – –'),
  line: t('Trait continu ___'),
});
const PAPERS = optionsOf<TocOptions['paper']>({
  A4: 'A4',
  A3: 'A3',
  A5: 'A5',
  Letter: t(PAGE_FORMAT_LABELS.Letter),
  Legal: t(PAGE_FORMAT_LABELS.Legal),
  Custom: t('Personnalisé'),
});
const UNITS = optionsOf<Unit>({ mm: 'mm', cm: 'cm', in: t('pouces'), pt: t('points') });
const ORIENTATIONS = [
  { value: false, label: t('Portrait') },
  { value: true, label: t('Paysage') },
];

interface TocFieldsProps {
  options: TocOptions;
  /** Of the bookmarks, 1 at least. */
  depth: number;
  /** How many lines the table has. */
  length: number;
  onChange(options: TocOptions): void;
}

export function TocFields({ options, depth, length, onChange }: TocFieldsProps) {
  const { title, titleStyle, levels, indent, leader, leaderStyle = 'dots' } = options;
  const change = (fields: Partial<TocOptions>) => onChange(compact({ ...options, ...fields }));
  const shownLevels = Array.from({ length: Math.min(levels, depth) }, (_, index) => index + 1);
  const hasNumbers = options.pageNumbers !== false;
  const isAligned = options.alignRight !== false;

  const changeLeader = (kind: Leader) =>
    change(kind === 'none' ? { leader: false } : { leader: true, leaderStyle: kind === 'dots' ? undefined : kind });

  /** The levels above it keep the look that they have. */
  function changeLevel(level: number, style: TocStyle) {
    const count = Math.max(level, options.levelStyles.length);
    const levelStyles = Array.from({ length: count }, (_, index) => levelStyle(options, index + 1));
    change({ levelStyles: levelStyles.with(level - 1, style) });
  }

  return (
    <>
      <Field label={t('Titre')}>
        <input
          type="text"
          spellCheck
          dir="auto"
          maxLength={MOST_TITLE}
          value={title}
          onChange={({ target }) => change({ title: target.value })}
        />
      </Field>
      <StyleFields label={t('Apparence')} value={titleStyle} onChange={titleStyle => change({ titleStyle })} />
      <Row>
        <Select
          label={t('Niveaux affichés')}
          value={shownLevels.length}
          disabled={depth < 2}
          options={Array.from({ length: depth }, (_, index) => ({ value: index + 1, label: `${index + 1}` }))}
          onChange={levels => change({ levels })}
        />
        <span className="hint">{t('{length} ligne(s)', { length })}</span>
      </Row>
      {shownLevels.map(level => (
        <StyleFields
          key={level}
          label={t('Niveau {label}', { label: level })}
          value={levelStyle(options, level)}
          onChange={style => changeLevel(level, style)}
        />
      ))}
      <Row>
        <Checkbox
          label={t('Numéros de page')}
          checked={hasNumbers}
          onChange={on => change({ pageNumbers: on ? undefined : false })}
        />
        <Checkbox
          label={t('Aligner à droite')}
          checked={isAligned}
          disabled={!hasNumbers}
          onChange={on => change({ alignRight: on ? undefined : false })}
        />
        <Select
          label={t('Ligne de suite')}
          value={leader ? leaderStyle : 'none'}
          disabled={!hasNumbers || !isAligned}
          options={LEADERS}
          onChange={changeLeader}
        />
      </Row>
      <Row>
        {t('Retrait')}
        <NumberField
          aria-label={t('Retrait')}
          style={{ width: 64 }}
          value={indent}
          min={0}
          max={MOST_INDENT}
          onChange={indent => change({ indent })}
        />
        pt
      </Row>
      <PaperFields options={options} change={change} />
    </>
  );
}

function PaperFields({ options, change }: { options: TocOptions; change(fields: Partial<TocOptions>): void }) {
  const { paper, landscape, customPaper = DEFAULT_CUSTOM_PAPER } = options;
  const side = (label: string, key: 'width' | 'height') => (
    <NumberField
      aria-label={label}
      style={{ width: 80 }}
      value={customPaper[key]}
      min={0}
      decimals={2}
      onChange={length => change({ customPaper: { ...customPaper, [key]: length } })}
    />
  );
  return (
    <Row>
      <Select
        label={t('Papier')}
        value={paper}
        options={PAPERS}
        onChange={paper => change({ paper, ...(paper === 'Custom' && { customPaper }) })}
      />
      {paper === 'Custom' && (
        <>
          {side(t('Largeur'), 'width')}×{side(t('Hauteur'), 'height')}
          <Select
            aria-label={t('Unité')}
            value={customPaper.unit}
            options={UNITS}
            onChange={unit => change({ customPaper: { ...customPaper, unit } })}
          />
        </>
      )}
      <RadioGroup
        label={t('Orientation')}
        value={landscape}
        options={ORIENTATIONS}
        onChange={landscape => change({ landscape })}
      />
    </Row>
  );
}
