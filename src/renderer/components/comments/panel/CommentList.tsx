import { type KeyboardEvent, useMemo } from 'react';
import { flushSync } from 'react-dom';
import type { Annotation } from '../../../../core/comments/annotation';
import type { ListedComment } from '../../../../core/comments/commentList';
import { t } from '../../../i18n';
import type { CommentSelection } from '../../../state/selection';
import { Button } from '../../kit/controls/Button';
import { LongList, type LongRow } from '../../kit/lists/LongList';
import { CommentRow, type RowActions } from './CommentRow';
import { commentCount } from './choices';

/** The name of a page, with the number of its comments that are listed. */
interface PageRow extends LongRow {
  count: number;
  pageId: string;
  index: number;
}

interface CommentLine extends LongRow {
  listed: ListedComment;
  /** From 1. */
  rank: number;
}

interface CommentListProps {
  listed: readonly ListedComment[];
  selected: CommentSelection | null;
  byPage: boolean;
  arrangement: unknown;
  /** Pages of which only the names are shown. */
  closedPages: ReadonlySet<string>;
  folded: ReadonlySet<string>;
  histories: ReadonlySet<string>;
  colored: boolean;
  refusal: string | null;
  actions: RowActions;
}

const keyOf = (pageId: string, annotationId: string) => `${pageId} ${annotationId}`;

const LINE_PX = 18;

const heightOfText = (text: string, mostLines: number) =>
  LINE_PX * Math.min(text.split('\n', mostLines).length + Math.floor(text.length / 40), mostLines);

const likelyHeight = ({ contents, replies = [] }: Annotation) =>
  replies.reduce((sum, answer) => sum + 30 + heightOfText(answer.contents, 4), 70 + heightOfText(contents, 6));

function rowsOf({ listed, byPage, closedPages, folded }: CommentListProps) {
  const rows: (PageRow | CommentLine)[] = [];
  let page: PageRow | undefined;
  for (const [at, comment] of listed.entries()) {
    const { pageId, index, annotation } = comment;
    if (byPage && page?.pageId !== pageId) {
      page = { key: pageId, likelyHeight: 32, count: 0, pageId, index };
      rows.push(page);
    }
    if (page) page.count++;
    if (byPage && closedPages.has(pageId)) continue;
    const height = folded.has(annotation.id) ? 36 : likelyHeight(annotation);
    rows.push({ key: keyOf(pageId, annotation.id), likelyHeight: height, listed: comment, rank: at + 1 });
  }
  return rows;
}

/** One stop for Tab, then the arrows; what the row there holds comes next. */
export function CommentList(props: CommentListProps) {
  const { listed, selected, byPage, closedPages, folded, histories, actions } = props;
  // biome-ignore lint/correctness/useExhaustiveDependencies: of the properties, what the rows depend on
  const rows = useMemo(() => rowsOf(props), [listed, byPage, closedPages, folded]);
  const comments = rows.filter(row => 'listed' in row);
  const selectedKey = selected ? keyOf(selected.pageId, selected.annotationId) : undefined;
  const tabStop = (comments.find(({ key }) => key === selectedKey) ?? comments[0])?.key;

  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const { currentTarget } = press;
    const holder = (press.target as HTMLElement).parentElement;
    const at = rows.findIndex(({ key }) => key === holder?.dataset.row);
    if (at < 0 || press.ctrlKey || press.altKey || press.shiftKey) return;
    const next = { ArrowUp: rows[at - 1], ArrowDown: rows[at + 1], Home: comments[0], End: comments.at(-1) }[press.key];
    if (!next) return;
    press.preventDefault();
    if ('listed' in next) flushSync(() => actions.select(next.listed));
    const drawn = [...currentTarget.querySelectorAll<HTMLElement>('[data-row]')];
    (drawn.find(({ dataset }) => dataset.row === next.key)?.firstElementChild as HTMLElement | undefined)?.focus();
  }

  return (
    <LongList
      role="group"
      aria-label={t('Commentaires')}
      className="comment-list"
      rows={rows}
      selectedKey={selectedKey}
      arrangement={props.arrangement}
      onKeyDown={takeKey}
    >
      {row =>
        'listed' in row ? (
          <CommentRow
            {...row.listed}
            rank={row.rank}
            count={listed.length}
            selected={row.key === selectedKey}
            isTabStop={row.key === tabStop}
            folded={folded.has(row.listed.annotation.id)}
            showsHistory={histories.has(row.listed.annotation.id)}
            colored={props.colored}
            refusal={props.refusal}
            actions={actions}
          />
        ) : (
          <Button
            kind="plain"
            icon={closedPages.has(row.pageId) ? 'chevronRight' : 'chevronDown'}
            className="comment-page"
            title={t('Réduire ou développer les commentaires de cette page')}
            aria-expanded={!closedPages.has(row.pageId)}
            tabIndex={-1}
            onClick={() => actions.togglePage(row.pageId)}
          >
            {t('Page')} {row.index + 1} — {commentCount(row.count)}
          </Button>
        )
      }
    </LongList>
  );
}
