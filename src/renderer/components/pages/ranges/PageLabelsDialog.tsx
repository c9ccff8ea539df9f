import './PageLabelsDialog.css';
import { useState } from 'react';
import { labelTexts, type PageLabelRange, renumberPages } from '../../../../core/document/pageLabels';
import { type LabelRow, rangesOfRows, rowsOfRanges } from '../../../../core/pages/labelRows';
import { chosenPages, type PageChoice } from '../../../../core/pages/pageChoice';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { RadioGroup } from '../../kit/controls/fields';
import { PageFields } from '../../kit/controls/PageFields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Heading } from '../../kit/dialogs/Section';
import { NumberChoice, PLAIN, SequenceTable } from './SequenceTable';

interface PageLabelsDialogProps {
  pages: readonly { id: string }[];
  /** The ranges in force. */
  ranges: readonly PageLabelRange[];
  /** Pages count from 1 here. */
  currentPage: number;
  selected?: readonly number[];
  initialScope?: 'all' | 'selection';
  /** An empty list takes every numbering away. */
  onApply(ranges: PageLabelRange[]): void;
  /** The user wants numbers that are printed. */
  onPrinted(): void;
  onClose(): void;
}

export function PageLabelsDialog(props: PageLabelsDialogProps) {
  const { pages, ranges, currentPage, selected = [], initialScope = 'all', onApply, onPrinted, onClose } = props;
  const pageCount = pages.length;
  const [firstSelected, lastSelected] = endsOf(selected.length ? selected : [currentPage]);

  const [choice, setChoice] = useState<PageChoice>({
    which: selected.length && initialScope === 'selection' ? 'selected' : 'all',
    range: firstSelected === lastSelected ? `${firstSelected}` : `${firstSelected}-${lastSelected}`,
    parity: 'all',
  });
  const [rows, setRows] = useState<readonly LabelRow[]>(() => {
    const present = rowsOfRanges(ranges, pages);
    return present.length ? present : [{ ...PLAIN, page: 1 }];
  });
  const [isNew, setIsNew] = useState(true);
  const [numbers, setNumbers] = useState(PLAIN);

  const isAll = choice.which === 'all';
  const offer = { pageCount, current: currentPage, selected };
  const chosen = chosenPages(choice, offer);
  const [from, to] = endsOf(chosen.pages);
  const count = to - from + 1;
  // Of a selection, the pages between are numbered too.
  const hasGaps = choice.which === 'range' && count > chosen.pages.length;
  const refusal = chosen.refusal ?? (hasGaps && t('Indiquez des pages qui se suivent, par exemple 3-7.'));
  const result = isAll
    ? rangesOfRows(rows, pages)
    : refusal
      ? ranges
      : renumberPages(ranges, pages, from - 1, to - 1, isNew ? { kind: 'new', ...numbers } : { kind: 'continue' });

  function finish(ranges: readonly PageLabelRange[]) {
    onApply([...ranges]);
    onClose();
  }
  return (
    <Dialog
      title={t('Numérotation des pages')}
      size="medium"
      className="page-labels"
      answer={{ label: t('Appliquer'), give: () => finish(result), refusal }}
      aside={
        <Button title={t('Plus de numéros logiques : les pages sont numérotées 1, 2, 3…')} onClick={() => finish([])}>
          {t('Retirer la numérotation')}
        </Button>
      }
      onClose={onClose}
    >
      <p className="hint">
        {t('Ces numéros s’affichent à l’écran. Pour en imprimer sur les pages :')}{' '}
        <Button onClick={onPrinted}>{t('En-tête et pied de page')}</Button>
      </p>
      <Heading icon="pages">{t('Pages concernées')}</Heading>
      <PageFields
        label={t('Pages concernées')}
        offer={offer}
        value={choice}
        onChange={change => setChoice({ ...choice, ...change })}
        choices={{
          all: t('Tout le document'),
          selected: selectionLabel(selected.length, firstSelected, lastSelected),
          range: true,
        }}
        outcome={choice.which === 'selected' && t('{count} page(s).', { count })}
      />
      {isAll ? (
        <SequenceTable {...{ rows, pageCount, currentPage }} onChange={setRows} />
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
          <p className="hint">{t('Les pages suivantes gardent leurs numéros.')}</p>
        </>
      )}
      <p className="label-preview">{t('Aperçu : {x}', { x: preview(labelTexts(result, pages)) })}</p>
    </Dialog>
  );
}

const endsOf = (pages: readonly number[]) => [Math.min(...pages), Math.max(...pages)] as const;

function selectionLabel(count: number, x: number, y: number) {
  if (count === 0) return t('Pages sélectionnées');
  return count === 1 ? t('Page sélectionnée ({x})', { x }) : t('Pages sélectionnées ({x} à {y})', { x, y });
}

const MOST_SHOWN = 14;

const preview = (labels: readonly string[]) =>
  (labels.length > MOST_SHOWN ? [...labels.slice(0, MOST_SHOWN - 2), '…', labels.at(-1)] : labels).join(', ');
