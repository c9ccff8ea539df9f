import './PageLabelsDialog.css';
import { useState } from 'react';
import { type LabelRow, rangesOfRows, rowsOfRanges } from '../../../../core/pages/labelRows';
import { labelTexts, type PageLabelRange, renumberPages } from '../../../../core/pages/pageLabels';
import { t, ts } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { RadioGroup, Trouble } from '../../kit/fields';
import { NumberField } from '../../kit/NumberField';
import { onEnter } from '../../kit/onEnter';
import { Heading } from '../../kit/Section';
import { NumberChoice, PLAIN, SequenceTable } from './SequenceTable';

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
      onClick={() => setScope('range')}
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
      <Heading icon="pages">{t('Pages concernées')}</Heading>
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
        <SequenceTable {...{ rows, pageCount, currentPage, onKeyDown }} onChange={setRows} />
      ) : (
        <>
          <Heading icon="pages">{t('Numéros de ces pages')}</Heading>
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
                    onClick={() => setIsNew(true)}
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
