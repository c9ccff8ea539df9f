/*
 * Draws the outline of the document: a list of its pages, each with its paragraphs and added boxes
 * as buttons that lead to them. ExplorerPane makes one row per page from the laid-out pages, the
 * additions and the paragraphs read so far, and LongList draws the rows through PageNode. It
 * doesn't start any reading itself, so a page that hasn't been read shows a hint in place of its
 * paragraphs.
 */
import './explorer.css';
import { type CSSProperties, useMemo } from 'react';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import type { PageRef } from '../../../../core/document/pageRef';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { groupBy } from '../../../../shared/groupBy';
import { t } from '../../../i18n';
import { editOf } from '../../../pdf/editing/pageEditing';
import { additions, anchorPage, laidOutPages } from '../../../state/advancedEditor/editorUi';
import { paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { LongList, type LongRow } from '../../kit/lists/LongList';
import { STYLE_LOOKS } from '../formats/choices';
import { styleLookup } from '../formats/styleCounts';
import { goBox, goPage, goParagraph } from '../goTo';
import { boxLabel } from '../objects/boxLabel';
import { removeAddedPage } from '../pages/removeAddedPage';

const LINE_PX = 26;
const SHOWN_LETTERS = 60;
/**
 * One shared list, so that pages without boxes keep the same reference each time the rows are
 * rebuilt.
 */
const NO_BOXES: readonly ExtraBox[] = [];

/** The user's own styles are left out: their colours may not be seen here. */
const lookOf = (style: string): CSSProperties | undefined => Reflect.get(STYLE_LOOKS, style);

interface PageRow extends LongRow {
  page: PageRef;
  number: number;
  isAdded: boolean;
  /** Nothing while the page hasn't been read. */
  blocks: readonly TextBlock[] | undefined;
  boxes: readonly ExtraBox[];
}

/** The document at a glance: its pages, and what was read or put on them. */
export function ExplorerPane() {
  const pages = useSlice(laidOutPages);
  const extras = useSlice(additions);
  const read = useSlice(readParagraphs);
  const current = useSlice(anchorPage, page => page?.id);
  // The current page isn't among the dependencies: moving through the document marks another row
  // without rebuilding them all.
  const rows = useMemo(() => {
    // Grouped once, so each page looks its boxes up instead of going through the whole list.
    const boxes = groupBy(extras.boxes, ({ page }) => page);
    const added = new Set(extras.pages.map(({ id }) => id));
    return pages.map((page, index): PageRow => {
      const isAdded = added.has(page.id);
      // An added page gets an empty list and not undefined, which would make it show the hint for
      // pages that haven't been read.
      const blocks = isAdded ? [] : paragraphsOf(read, page);
      const own = boxes.get(page.id) ?? NO_BOXES;
      // One line for the page, one for each paragraph and box, and one for the hint while the page
      // is unread. Three paragraphs and two boxes make 6 lines, or 156 px; an unread page without
      // boxes makes 2, or 52 px.
      const lines = 1 + (blocks?.length ?? 1) + own.length;
      return { key: page.id, likelyHeight: lines * LINE_PX, page, number: index + 1, isAdded, blocks, boxes: own };
    });
  }, [pages, extras, read]);
  return (
    <LongList
      role="list"
      className="explorer"
      aria-label={t('Explorateur')}
      rows={rows}
      selectedKey={current}
      arrangement=""
    >
      {({ key, ...row }) => <PageNode key={key} {...row} isCurrent={key === current} count={rows.length} />}
    </LongList>
  );
}

/**
 * React keeps the key of a row to itself, so the page is known here by its own id.
 */
function PageNode({
  page,
  number,
  isAdded,
  blocks,
  boxes,
  isCurrent,
  count,
}: Omit<PageRow, 'key'> & { isCurrent: boolean; count: number }) {
  const app = useAppWindow();
  const styleOf = useSlice(styleLookup);
  return (
    // biome-ignore lint/a11y/useSemanticElements: its list draws only what is near the view
    <div role="listitem" aria-posinset={number} aria-setsize={count}>
      <div className="explorer-page">
        <Button kind="plain" aria-current={isCurrent || undefined} onClick={() => goPage(app, page.id)}>
          {isAdded ? t('Page {number} (ajoutée)', { number }) : t('Page {number}', { number })}
        </Button>
        {isAdded && (
          <Button
            kind="plain"
            title={t('Retirer cette page ajoutée')}
            onClick={() => void removeAddedPage(app, page.id)}
          >
            {t('Retirer')}
          </Button>
        )}
      </div>
      {!blocks && <p className="hint">{t('(page pas encore lue : faites-la défiler)')}</p>}
      {blocks?.map(block => {
        // An edit goes before the text of the file. Line breaks and runs of spaces become one
        // space, so the entry stays on one line; a paragraph with no letters left is shown as
        // empty.
        const text = (editOf(page, block)?.text ?? block.flowText).replace(/\s+/g, ' ').trim();
        return (
          <Button kind="plain" key={block.key} onClick={() => void goParagraph(app, page.id, block)}>
            <span style={lookOf(styleOf(page.id, block))}>{text.slice(0, SHOWN_LETTERS) || t('(vide)')}</span>
          </Button>
        );
      })}
      {boxes.map(box => (
        <Button kind="plain" key={box.id} onClick={() => goBox(app, box)}>
          {boxLabel(box)}
        </Button>
      ))}
    </div>
  );
}
