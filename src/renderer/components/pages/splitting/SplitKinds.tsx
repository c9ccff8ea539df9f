/*
 * Draws the radio list of ways to cut a document, each option carrying the fields or hints that go
 * with it. The component keeps no state: everything shown comes from the props, and each edit goes
 * out through `onChange` as a partial choice. What looking through the pages has found comes in as
 * `findings`, and the blank page count and the text match count appear once their findings are
 * there. The search for a text is the one look that is started from here, through `onFindText`.
 */
import type { BookmarkEntry } from '../../../../core/pages/splitting/splitPart';
import { locale, t } from '../../../i18n';
import { RadioGroup, Row, Select, Trouble } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { BookmarkFields } from './BookmarkFields';
import { chosenBookmarks, type Findings, type SplitChoice, type SplitKind } from './splitChoice';
import { TextSearch, textKey } from './TextSearch';

interface SplitKindsProps {
  /**
   * The highest number that the pages-per-file field accepts.
   */
  pageCount: number;
  /** Null while they are read. */
  bookmarks: readonly BookmarkEntry[] | null;
  /**
   * Holds the fields of all kinds at once, so switching kind sends only `kind` and touches nothing
   * typed for another.
   */
  choice: SplitChoice;
  /**
   * Gets only the fields that changed. The receiver has to merge them into the choice; replacing
   * it would lose the rest.
   */
  onChange(change: Partial<SplitChoice>): void;
  /**
   * Only `blanks` and `text` are read here; a measured size is not shown.
   */
  findings: Findings;
  /** In the pages typed. */
  error: string | null;
  /** The ranges typed that have pages in common. */
  overlap: string | null;
  /**
   * Goes to the text search alone, where it blocks a second start and changes the button's label.
   */
  busy: boolean;
  onFindText(): void;
}

/**
 * Counted in units of 1024 × 1024 bytes by `splitMode`, so 0.5 means at most 524,288 bytes. The
 * labels are made once, when the module loads. `firstChoice` starts at 5, so that value has to
 * stay in the list.
 */
const MEGABYTES = [0.5, 1, 2, 3, 5, 8, 10].map(value => ({
  value,
  label: t('{x} Mo', { x: value.toLocaleString(locale) }),
}));

/** The ways to cut a document, each with what else it needs to know. */
export function SplitKinds(props: SplitKindsProps) {
  const { pageCount, choice, onChange, findings, error, overlap, busy, onFindText } = props;
  const { blanks, text: found } = findings;
  // An empty list stands in while the bookmarks are read, which disables the option. Its label
  // looks at the prop itself, to tell "…" (still reading) from a document without bookmarks.
  const bookmarks = props.bookmarks ?? [];
  // The same text field serves ranges and cuts; `field` names both the value read and the key sent
  // back, so typing "7; 32" under cuts sends `{ cuts: '7; 32' }`.
  const typed = (label: string, placeholder: string, field: 'ranges' | 'cuts') => (
    <input
      type="text"
      aria-label={label}
      placeholder={placeholder}
      value={choice[field]}
      onChange={({ target }) => onChange({ [field]: target.value })}
    />
  );

  // Clicking or changing the number of pages also sends `kind: 'every'`, so the option is chosen
  // along with it. Overlapping ranges give a hint beside the error, not an error. The match count
  // is shown only while its key fits the current question: " abc " and "abc" both give "0abc" and
  // keep it, but ticking the case box gives "1abc" and hides it.
  return (
    <RadioGroup<SplitKind>
      label={t('Diviser le document')}
      value={choice.kind}
      onChange={kind => onChange({ kind })}
      options={[
        {
          value: 'every',
          label: t('Toutes les'),
          beside: (
            <>
              <NumberField
                aria-label={t('Pages par fichier')}
                value={choice.every}
                min={1}
                max={pageCount}
                onClick={() => onChange({ kind: 'every' })}
                onChange={every => onChange({ kind: 'every', every })}
              />
              {t('page(s)')}
            </>
          ),
        },
        {
          value: 'ranges',
          label: t('Selon les plages'),
          details: (
            <>
              {typed(t('Plages de pages'), t('Ex. : 1-3, 4-9, 10-'), 'ranges')}
              <p className="hint">{t("Une partie par plage. « 10- » va jusqu'à la fin, « -3 » part du début.")}</p>
              <Trouble>{error}</Trouble>
              {overlap && (
                <p className="hint">
                  {t('Attention : les plages {overlap} se chevauchent (pages en double).', { overlap })}
                </p>
              )}
            </>
          ),
        },
        {
          value: 'cuts',
          label: t('Aux pages de début (points de coupe)'),
          details: (
            <>
              {typed(t('Pages de début'), t('Ex. : 7; 32; 87'), 'cuts')}
              <p className="hint">{t('Une nouvelle partie commence à chacune de ces pages.')}</p>
              <Trouble>{error}</Trouble>
            </>
          ),
        },
        {
          value: 'bookmarks',
          label: t('Par signet {x}', {
            x: !props.bookmarks ? '…' : bookmarks.length ? `(${bookmarks.length})` : t('(aucun signet)'),
          }),
          disabled: bookmarks.length === 0,
          details: (
            <>
              <BookmarkFields {...choice} bookmarks={bookmarks} onChange={onChange} />
              <p className="hint">
                {t('{count} signet(s) retenu(s) ; chaque fichier porte le nom de son signet.', {
                  count: chosenBookmarks(bookmarks, choice).length,
                })}
              </p>
            </>
          ),
        },
        { value: 'parity', label: t('Pages impaires dans un fichier, paires dans un autre') },
        {
          value: 'size',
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
          value: 'blanks',
          label: t('À chaque page blanche (les pages blanches sont retirées)'),
          details: blanks && (
            <p className="hint">{t('{count} page(s) blanche(s) trouvée(s).', { count: blanks.length })}</p>
          ),
        },
        {
          value: 'text',
          label: t('Avant chaque page qui contient un texte'),
          details: (
            <>
              <Row>
                <TextSearch question={choice} searching={busy} onChange={onChange} onSearch={onFindText} />
              </Row>
              {found?.key === textKey(choice) && (
                <p className="hint">{t('{count} page(s) trouvée(s).', { count: found.pages.length })}</p>
              )}
            </>
          ),
        },
      ]}
    />
  );
}
