/*
 * Edits the page numbering of a document as a table, one row for each sequence. Neither component
 * keeps state of its own: they show the values they are given and send edits up through
 * `onChange`. NumberChoice reports just the field that changed; SequenceTable merges it into the
 * row at that index and hands its owner a whole new list. Rows stay in the order they came in, and
 * a new one goes to the end.
 */
import type { ReactNode } from 'react';
import { LABEL_STYLES, type PageLabelRange } from '../../../../core/document/pageLabels';
import type { LabelRow } from '../../../../core/pages/labelRows';
import { t } from '../../../i18n';
import { Button, IconButton } from '../../kit/controls/Button';
import { Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';

/**
 * Translated once, when the module loads, and shared by all rows.
 */
const STYLES = LABEL_STYLES.map(({ style, label }) => ({ value: style as string, label: t(label) }));
/** 1, 2, 3… */
export const PLAIN = { style: 'D', prefix: '', start: 1 };

/**
 * How the numbers look, without where they begin: a range ties that to a page id, a table row to a
 * page number, and NumberChoice needs neither.
 */
type Numbers = Omit<PageLabelRange, 'pageId'>;

interface NumberChoiceProps {
  value: Numbers;
  placeholder: string;
  /**
   * Carries the changed field alone, so the owner has to merge it into the value it holds.
   */
  onChange(change: Partial<Numbers>): void;
  /**
   * Goes to the prefix and the first number, not to the list of styles.
   */
  onClick?(): void;
  /** Each control in its cell of a table. */
  cell?(control: ReactNode): ReactNode;
}

/** How the numbers of a sequence look, and where they begin. */
export function NumberChoice(props: NumberChoiceProps) {
  // Without `cell` the three controls come out bare, side by side; the table passes one that puts
  // a `td` around each.
  const { value, placeholder, onChange, onClick, cell = control => control } = props;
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
          onClick={onClick}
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
          onClick={onClick}
          onChange={start => onChange({ start })}
        />,
      )}
    </>
  );
}

interface SequenceTableProps {
  rows: readonly LabelRow[];
  pageCount: number;
  /**
   * Counted from 1, like `page` in the rows.
   */
  currentPage: number;
  onChange(rows: readonly LabelRow[]): void;
}

/** All sequences of the document. */
export function SequenceTable({ rows, pageCount, currentPage, onChange }: SequenceTableProps) {
  // Copies the changed row and keeps the other row objects as they are. With rows at pages 1 and
  // 3, changeRow(1, { page: 5 }) gives pages 1 and 5. The index is the row's identity, so a change
  // must be applied to the same list that was rendered.
  const changeRow = (index: number, change: Partial<LabelRow>) =>
    onChange(rows.map((row, at) => (at === index ? { ...row, ...change } : row)));
  // Looks for the page where a new sequence would begin, going forward from the current one. With
  // sequences at pages 3 and 4 and page 3 in view, it proposes page 5. It goes no further than the
  // last page, so the result stays inside the document.
  const begun = new Set(rows.map(({ page }) => page));
  let page = currentPage;
  // One that began where another does would take its place.
  while (begun.has(page) && page < pageCount) page++;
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
                  onChange={page => changeRow(index, { page })}
                />
              </td>
              <NumberChoice
                value={row}
                placeholder={t('ex. A-')}
                onChange={change => changeRow(index, change)}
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
      <Button icon="plus" onClick={() => onChange([...rows, { ...PLAIN, page }])}>
        {t('Ajouter une suite (page {currentPage})', { currentPage: page })}
      </Button>
    </>
  );
}
