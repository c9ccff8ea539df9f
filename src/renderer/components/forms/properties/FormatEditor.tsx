import { useState } from 'react';
import { DATE_PATTERNS, patternLabel, TIME_PATTERNS } from '../../../../core/forms/formats/datePattern';
import {
  DEFAULT_NUMBER_FORMAT,
  FOREIGN_FORMATS,
  FORMAT_LABELS,
  type FormatKind,
  type InputFormat,
} from '../../../../core/forms/formats/fieldFormats';
import { compact } from '../../../../shared/compact';
import { locale, t } from '../../../i18n';
import { type Option, Row, Select, Trouble } from '../../kit/controls/fields';
import { translated } from '../../kit/controls/listOptions';
import { NumberFormatFields } from './NumberFormatFields';

const KINDS = translated(FORMAT_LABELS);

function newFormat(kind: FormatKind): InputFormat {
  switch (kind) {
    case 'date':
      return { kind, pattern: DATE_PATTERNS[0] };
    case 'time':
      return { kind, pattern: TIME_PATTERNS[0] };
    case 'mask':
      return { kind, mask: 'AA-999-AA' };
    case 'number':
      return { kind, format: { ...DEFAULT_NUMBER_FORMAT } };
    case 'percent':
      return { kind, decimals: 0, separators: DEFAULT_NUMBER_FORMAT.separators };
    default:
      return { kind };
  }
}

/** What is wrong with a format that can be chosen. */
export function formatTrouble(format: InputFormat | null | undefined): string | undefined {
  if (format?.kind === 'mask' && !format.mask) return t('Écrivez un masque.');
  if (format?.kind !== 'number') return undefined;
  const { min = -Infinity, max = Infinity } = format;
  return min > max ? t('Le minimum dépasse le maximum.') : undefined;
}

interface FormatEditorProps {
  /** Absent where the file's own scripts stay, or where there is none. */
  format: InputFormat | null | undefined;
  /** The file has scripts that are none of our formats. */
  keepable: boolean;
  onChange(format: InputFormat | null | undefined): void;
}

export function FormatEditor({ format, keepable, onChange }: FormatEditorProps) {
  const choice = format ? format.kind : format === undefined && keepable ? 'keep' : 'none';
  const choices: Option<FormatKind | 'keep' | 'none'>[] = [
    ...(keepable ? [{ value: 'keep' as const, label: t('Script d’origine (gardé)') }] : []),
    { value: 'none', label: t('Aucun') },
    ...KINDS.filter(({ value }) => value === choice || !FOREIGN_FORMATS.includes(value)),
  ];
  const choose = (chosen: typeof choice) =>
    onChange(chosen === 'keep' ? undefined : chosen === 'none' ? null : newFormat(chosen));
  return (
    <>
      <Row>
        <Select label={t('Format de saisie')} value={choice} options={choices} onChange={choose} />
        {format && <FormatDetails format={format} onChange={onChange} />}
      </Row>
      <Trouble>{formatTrouble(format)}</Trouble>
      {format?.kind === 'number' && (
        <NumberFormatFields format={format.format} onChange={changed => onChange({ ...format, format: changed })} />
      )}
      {format && <FormatHints kind={format.kind} />}
    </>
  );
}

interface DetailsProps {
  format: InputFormat;
  onChange(format: InputFormat): void;
}

function FormatDetails({ format, onChange }: DetailsProps) {
  switch (format.kind) {
    case 'date':
    case 'time': {
      const { kind, pattern } = format;
      const patterns = new Set<string>([...(kind === 'date' ? DATE_PATTERNS : TIME_PATTERNS), pattern]);
      return (
        <Select
          aria-label={kind === 'date' ? t('Format de date') : t("Format d'heure")}
          value={pattern}
          options={[...patterns].map(value => ({ value, label: patternLabel(value) }))}
          onChange={pattern => onChange({ kind, pattern })}
        />
      );
    }
    case 'mask':
      return (
        <input
          aria-label={t('Masque')}
          value={format.mask}
          onChange={event => onChange({ kind: 'mask', mask: event.target.value })}
        />
      );
    case 'number': {
      const { min, max, ...others } = format;
      const change = (changed: { min?: number | undefined; max?: number | undefined }) =>
        onChange(compact({ ...others, min, max, ...changed }) as InputFormat);
      return (
        <>
          <Bound label={t('Valeur minimale')} hint={t('min.')} value={min} onChange={min => change({ min })} />
          <Bound label={t('Valeur maximale')} hint={t('max.')} value={max} onChange={max => change({ max })} />
        </>
      );
    }
    default:
      return null;
  }
}

interface BoundProps {
  label: string;
  hint: string;
  value: number | undefined;
  onChange(value: number | undefined): void;
}

/** A number, or none. It takes nothing else. */
function Bound({ label, hint, value, onChange }: BoundProps) {
  const [text, setText] = useState(
    () => value?.toLocaleString(locale, { useGrouping: false, maximumFractionDigits: 10 }) ?? '',
  );
  function type(typed: string) {
    const plain = typed.trim().replace(',', '.');
    if (!/^[-+]?\d*\.?\d*$/.test(plain)) return;
    setText(typed);
    onChange(/\d/.test(plain) ? Number(plain) : undefined);
  }
  return (
    <input
      aria-label={label}
      title={label}
      placeholder={hint}
      inputMode="decimal"
      size={8}
      value={text}
      onChange={event => type(event.target.value)}
    />
  );
}

const HINTS: { readonly [Kind in FormatKind]?: string } = {
  mask: t(
    'Masque : 9 un chiffre, A une lettre, O une lettre ou un chiffre, X n’importe quel caractère ; le reste est écrit tel quel.',
  ),
  phone: t('10 chiffres, écrits par deux : 06 12 34 56 78.'),
  nir: t(
    '15 chiffres, clé comprise, écrits par groupes : 1 85 05 78 006 084 91 (2A ou 2B pour la Corse) ; la clé est contrôlée.',
  ),
};

const FormatHints = ({ kind }: { kind: FormatKind }) => (
  <>
    {HINTS[kind] && <p className="hint">{HINTS[kind]}</p>}
    <p className="hint">
      {t(
        'La saisie est contrôlée ici et dans les autres lecteurs PDF, par les scripts habituels écrits dans le fichier.',
      )}
    </p>
  </>
);
