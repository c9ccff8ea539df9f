import './PageLabelsDialog.css';
import { type KeyboardEventHandler, type ReactNode, useState } from 'react';
import { type LabelRow, rangesOfRows, rowsOfRanges } from '../../../../core/pages/labelRows';
import { LABEL_STYLES, labelTexts, type PageLabelRange, renumberPages } from '../../../../core/pages/pageLabels';
import { t, ts } from '../../../i18n';
import { Button, IconButton } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { RadioGroup, Select, Trouble } from '../../kit/fields';
import { NumberField } from '../../kit/NumberField';
import { onEnter } from '../../kit/onEnter';
import { Heading } from '../../kit/Section';

type Scope = 'all' | 'selection' | 'range';

interface PageLabelsDialogProps {
  pages: readonly { id: string }[];
  /** Those in force. */
  ranges: readonly PageLabelRange[];
  /** Pages count from 1 here. */
  currentPage: number;
  selected?: readonly number[];
  initialScope?: 'all' | 'selection';
  /** An empty list takes every numbering away. */
  onApply(ranges: PageLabelRange[]): void;
  onClose(): void;
}

const STYLES = LABEL_STYLES.map(({ style, label }) => ({ value: style as string, label: t(label) }));
const PLAIN = { style: 'D', prefix: '', start: 1 };

export function PageLabelsDialog(props: PageLabelsDialogProps) {
  const { pages, ranges, currentPage, selected = [], initialScope = 'all', onApply, onClose } = props;
  const pageCount = pages.length;
  const [firstSelected, lastSelected] = selected.length
    ? [Math.min(...selected), Math.max(...selected)]
    : [currentPage, currentPage];

  const [scope, setScope] = useState<Scope>(selected.length ? initialScope : 'all');
  const [typed, setTyped] = useState([firstSelected, lastSelected] as const);
  const [rows, setRows] = useState<readonly LabelRow[]>(() => {
    const present = rowsOfRanges(ranges, pages);
    return present.length ? present : [{ ...PLAIN, page: 1 }];
  });
  const [isNew, setIsNew] = useState(true);
  const [numbers, setNumbers] = useState(PLAIN);

  const [one, other] = scope === 'range' ? typed : [firstSelected, lastSelected];
  const [from, to] = [Math.min(one, other), Math.max(one, other)];
  const isValid = scope === 'all' || (from >= 1 && to <= pageCount);
  const result =
    scope === 'all'
      ? rangesOfRows(rows, pages)
      : isValid
        ? renumberPages(ranges, pages, from - 1, to - 1, isNew ? { kind: 'new', ...numbers } : { kind: 'continue' })
        : ranges;

  function finish(ranges: readonly PageLabelRange[]) {
    onApply([...ranges]);
    onClose();
  }
  const apply = () => isValid && finish(result);
  const onKeyDown = onEnter(apply);

  const footer = (
    <>
      <Button title={t('Plus de numéros logiques : les pages sont numérotées 1, 2, 3…')} onClick={() => finish([])}>
        {t('Retirer la numérotation')}
      </Button>
      <span className="spacer" />
      <Button onClick={onClose}>{t('Annuler')}</Button>
      <Button kind="primary" autoFocus disabled={!isValid} onClick={apply}>
        {t('Appliquer')}
      </Button>
    </>
  );

  const typedPage = (end: 0 | 1, label: string) => (
    <NumberField
      aria-label={label}
      value={typed[end]}
      onFocus={() => setScope('range')}
      onKeyDown={onKeyDown}
      onChange={page => {
        setScope('range');
        setTyped(end === 0 ? [page, typed[1]] : [typed[0], page]);
      }}
    />
  );
  return (
    <Dialog
      title={t('Numérotation des pages')}
      size="medium"
      className="page-labels"
      footer={footer}
      onClose={onClose}
      onEnter={apply}
    >
      <Heading>{t('Pages concernées')}</Heading>
      <RadioGroup<Scope>
        label={t('Pages concernées')}
        value={scope}
        options={[
          { value: 'all', label: t('Tout le document') },
          {
            value: 'selection',
            disabled: selected.length === 0,
            label: selectionLabel(selected.length, firstSelected, lastSelected),
          },
          {
            value: 'range',
            label: t('Pages de'),
            beside: (
              <>
                {typedPage(0, t('Première page'))}
                {ts('à', 'à (dernière page)')}
                {typedPage(1, t('Dernière page'))}
              </>
            ),
          },
        ]}
        onChange={setScope}
      />
      {scope === 'all' ? (
        <RowTable {...{ rows, pageCount, currentPage, onKeyDown }} onChange={setRows} />
      ) : (
        <>
          <Heading>{t('Numéros de ces pages')}</Heading>
          <RadioGroup
            label={t('Numéros de ces pages')}
            value={isNew}
            options={[
              {
                value: true,
                label: t('Nouvelle suite'),
                beside: (
                  <NumberChoice
                    value={numbers}
                    placeholder={t('Préfixe (ex. A-)')}
                    onFocus={() => setIsNew(true)}
                    onKeyDown={onKeyDown}
                    onChange={change => {
                      setIsNew(true);
                      setNumbers({ ...numbers, ...change });
                    }}
                  />
                ),
              },
              {
                value: false,
                label: t('Continuer la numérotation de la page précédente'),
                title: t(
                  'Ces pages reprennent le style et la suite des numéros de la page qui les précède, sans rien régler.',
                ),
              },
            ]}
            onChange={setIsNew}
          />
          {isValid ? (
            <p className="hint">{t('Les pages suivantes gardent leurs numéros.')}</p>
          ) : (
            <Trouble>{t('Pages 1 à {pageCount}.', { pageCount })}</Trouble>
          )}
        </>
      )}
      <p className="label-preview">{t('Aperçu : {x}', { x: preview(labelTexts(result, pages)) })}</p>
    </Dialog>
  );
}

function selectionLabel(count: number, x: number, y: number) {
  if (count === 0) return t('Pages sélectionnées');
  return count === 1 ? t('Page sélectionnée ({x})', { x }) : t('Pages sélectionnées ({x} à {y})', { x, y });
}

const MOST_SHOWN = 14;

const preview = (labels: readonly string[]) =>
  (labels.length > MOST_SHOWN ? [...labels.slice(0, MOST_SHOWN - 2), '…', labels.at(-1)] : labels).join(', ');

type Numbers = Omit<PageLabelRange, 'pageId'>;

interface NumberChoiceProps {
  value: Numbers;
  placeholder: string;
  onChange(change: Partial<Numbers>): void;
  onFocus?(): void;
  onKeyDown: KeyboardEventHandler;
  /** Each control in its cell of a table. */
  cell?(control: ReactNode): ReactNode;
}

function NumberChoice(props: NumberChoiceProps) {
  const { value, placeholder, onChange, onFocus, onKeyDown, cell = control => control } = props;
  return (
    <>
      {cell(
        <Select aria-label={t('Style')} value={value.style} options={STYLES} onChange={style => onChange({ style })} />,
      )}
      {cell(
        <input
          type="text"
          aria-label={t('Préfixe')}
          placeholder={placeholder}
          value={value.prefix}
          onFocus={onFocus}
          onKeyDown={onKeyDown}
          onChange={({ target }) => onChange({ prefix: target.value })}
        />,
      )}
      {cell(
        <NumberField
          min={1}
          aria-label={t('Premier numéro')}
          title={t('Premier numéro')}
          disabled={value.style === ''}
          value={value.start}
          onFocus={onFocus}
          onKeyDown={onKeyDown}
          onChange={start => onChange({ start })}
        />,
      )}
    </>
  );
}

interface RowTableProps {
  rows: readonly LabelRow[];
  pageCount: number;
  currentPage: number;
  onChange(rows: readonly LabelRow[]): void;
  onKeyDown: KeyboardEventHandler;
}

function RowTable({ rows, pageCount, currentPage, onChange, onKeyDown }: RowTableProps) {
  const changeRow = (index: number, change: Partial<LabelRow>) =>
    onChange(rows.map((row, at) => (at === index ? { ...row, ...change } : row)));
  return (
    <>
      <p className="hint">
        {t(
          'Chaque suite commence à une page et continue jusqu’à la suivante. Exemple : i, ii pour l’avant-propos, puis 1, 2, 3, puis A-1 pour une annexe. Les lecteurs PDF affichent ces numéros à la place du rang de la page.',
        )}
      </p>
      <table>
        <thead>
          <tr>
            <th>{t('À partir de la page')}</th>
            <th>{t('Style')}</th>
            <th>{t('Préfixe')}</th>
            <th>{t('Premier numéro')}</th>
            <td />
          </tr>
        </thead>
        <tbody>
          {rows.map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place
            <tr key={index}>
              <td>
                <NumberField
                  min={1}
                  max={pageCount}
                  aria-label={t('Page de début')}
                  value={row.page}
                  onKeyDown={onKeyDown}
                  onChange={page => changeRow(index, { page })}
                />
              </td>
              <NumberChoice
                value={row}
                placeholder={t('ex. A-')}
                onChange={change => changeRow(index, change)}
                onKeyDown={onKeyDown}
                cell={control => <td>{control}</td>}
              />
              <td>
                <IconButton
                  icon="delete"
                  label={t('Retirer cette suite')}
                  disabled={rows.length === 1}
                  onClick={() => onChange(rows.filter((_, at) => at !== index))}
                />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
      <Button icon="plus" onClick={() => onChange([...rows, { ...PLAIN, page: currentPage }])}>
        {t('Ajouter une suite (page {currentPage})', { currentPage })}
      </Button>
    </>
  );
}
