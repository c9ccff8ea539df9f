import { type ReactNode, useId } from 'react';
import type { BookmarkEntry } from '../../../../core/pages/splitting/splitPart';
import { locale, t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Checkbox, Row, Select } from '../../kit/fields';
import { NumberField } from '../../kit/NumberField';
import { onEnter } from '../../kit/onEnter';
import { chosenBookmarks, type Findings, levelOf, type SplitChoice, type SplitKind, textKey } from './splitChoice';

interface SplitKindsProps {
  pageCount: number;
  bookmarks: readonly BookmarkEntry[];
  choice: SplitChoice;
  onChange(change: Partial<SplitChoice>): void;
  findings: Findings;
  /** In the pages typed. */
  error: string | null;
  /** The ranges typed that have pages in common. */
  overlap: string | null;
  busy: boolean;
  onFindText(): void;
}

interface Kind {
  kind: SplitKind;
  label: string;
  /** In the same line, whether it is chosen or not. */
  beside?: ReactNode;
  /** Only for the one that is chosen. */
  details?: ReactNode;
  disabled?: boolean;
}

const MEGABYTES = [0.5, 1, 2, 3, 5, 8, 10].map(value => ({
  value,
  label: t('{x} Mo', { x: value.toLocaleString(locale) }),
}));

/** The ways to cut a document, each with what else it needs to know. */
export function SplitKinds(props: SplitKindsProps) {
  const { pageCount, bookmarks, choice, onChange, findings, error, overlap, busy, onFindText } = props;
  const group = useId();
  const canSearch = choice.text.trim() !== '' && !busy;
  const { blanks, text: found } = findings;
  const trouble = error && (
    <p className="trouble" role="alert">
      {error}
    </p>
  );

  const kinds: Kind[] = [
    {
      kind: 'every',
      label: t('Toutes les'),
      beside: (
        <>
          <NumberField
            aria-label={t('Pages par fichier')}
            value={choice.every}
            min={1}
            max={pageCount}
            onFocus={() => onChange({ kind: 'every' })}
            onChange={every => onChange({ kind: 'every', every })}
          />
          {t('page(s)')}
        </>
      ),
    },
    {
      kind: 'ranges',
      label: t('Selon les plages'),
      details: (
        <>
          <input
            aria-label={t('Plages de pages')}
            placeholder={t('Ex. : 1-3, 4-9, 10-')}
            value={choice.ranges}
            onChange={event => onChange({ ranges: event.target.value })}
          />
          <p className="hint">{t("Une partie par plage. « 10- » va jusqu'à la fin, « -3 » part du début.")}</p>
          {trouble}
          {overlap && (
            <p className="hint">
              {t('Attention : les plages')} {overlap} {t('se chevauchent (pages en double).')}
            </p>
          )}
        </>
      ),
    },
    {
      kind: 'cuts',
      label: t('Aux pages de début (points de coupe)'),
      details: (
        <>
          <input
            aria-label={t('Pages de début')}
            placeholder={t('Ex. : 7; 32; 87')}
            value={choice.cuts}
            onChange={event => onChange({ cuts: event.target.value })}
          />
          <p className="hint">{t('Une nouvelle partie commence à chacune de ces pages.')}</p>
          {trouble}
        </>
      ),
    },
    {
      kind: 'bookmarks',
      label: t('Par signet {x}', { x: bookmarks.length ? `(${bookmarks.length})` : t('(aucun signet)') }),
      disabled: bookmarks.length === 0,
      details: (
        <>
          <Row>
            <Select
              label={t('Niveau')}
              value={choice.level}
              options={[...new Set(bookmarks.map(levelOf))]
                .sort((a, b) => a - b)
                .map(value => ({ value, label: `${value}` }))}
              onChange={level => onChange({ level })}
            />
            <label>
              {t('Nom contenant')}
              <input
                placeholder={t('(tous)')}
                value={choice.filter}
                onChange={event => onChange({ filter: event.target.value })}
              />
            </label>
          </Row>
          <p className="hint">
            {chosenBookmarks(bookmarks, choice).length}{' '}
            {t('signet(s) retenu(s) ; chaque fichier porte le nom de son signet.')}
          </p>
        </>
      ),
    },
    { kind: 'parity', label: t('Pages impaires dans un fichier, paires dans un autre') },
    {
      kind: 'size',
      label: t('Par taille de fichier'),
      details: (
        <Row>
          <Select
            label={t('Au plus')}
            value={choice.megabytes}
            options={MEGABYTES}
            onChange={megabytes => onChange({ megabytes })}
          />
          {t('par fichier (taille estimée)')}
        </Row>
      ),
    },
    {
      kind: 'blanks',
      label: t('À chaque page blanche (les pages blanches sont retirées)'),
      details: blanks && (
        <p className="hint">
          {blanks.length} {t('page(s) blanche(s) trouvée(s).')}
        </p>
      ),
    },
    {
      kind: 'text',
      label: t('Avant chaque page qui contient un texte'),
      details: (
        <>
          <Row>
            <input
              aria-label={t('Texte cherché')}
              placeholder={t('Ex. : Délibération n°')}
              value={choice.text}
              onChange={event => onChange({ text: event.target.value })}
              onKeyDown={onEnter(() => canSearch && onFindText())}
            />
            <Checkbox
              label={t('Respecter la casse')}
              title={t('Distinguer les majuscules des minuscules (« Arrêté » ne trouve pas « arrêté »)')}
              checked={choice.caseSensitive}
              onChange={caseSensitive => onChange({ caseSensitive })}
            />
            <Button disabled={!canSearch} onClick={onFindText}>
              {t('Chercher')}
            </Button>
          </Row>
          {found?.key === textKey(choice) && (
            <p className="hint">
              {found.pages.length} {t('page(s) trouvée(s).')}
            </p>
          )}
        </>
      ),
    },
  ];

  return (
    <div className="choices" role="radiogroup" aria-label={t('Diviser le document')}>
      {kinds.map(({ kind, label, beside, details, disabled }) => (
        <div key={kind}>
          <Row>
            <label className="choice">
              <input
                type="radio"
                name={group}
                checked={choice.kind === kind}
                disabled={disabled}
                onChange={() => onChange({ kind })}
              />
              <span>{label}</span>
            </label>
            {beside}
          </Row>
          {choice.kind === kind && details && <div className="split-details">{details}</div>}
        </div>
      ))}
    </div>
  );
}
