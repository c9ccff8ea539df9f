import {
  type DragEvent,
  type KeyboardEvent,
  type MouseEvent,
  memo,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import type { Bookmark } from '../../../core/document/bookmarks';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { pageNumbers } from '../../state/document/sourceLists';
import { useBookmarkPrefs } from '../../state/links';
import { viewPosition } from '../../state/viewer/viewer';
import { useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { InlineField } from '../kit/controls/InlineField';
import { BookmarkTitle } from './BookmarkTitle';
import { describeBookmark } from './describeBookmark';
import { describeChain } from './describeTarget';
import type { BookmarkLine, BookmarkTree, DropPosition } from './useBookmarkTree';

interface BookmarkListProps {
  bookmarks: BookmarkTree;
  onGo(bookmark: Bookmark): void;
  onMenu(at: { x: number; y: number }): void;
}

/** One stop for Tab. An outline may have thousands of lines: they have no listeners, and are drawn again one by one. */
export function BookmarkList({ bookmarks, onGo, onMenu }: BookmarkListProps) {
  const { lines, selected, renamedId, editable, isComplete, select, expand } = bookmarks;
  const { highlightCurrent, wrap, size } = useBookmarkPrefs();
  const numbers = useSlice(pageNumbers);
  const numberOf = (pageId: string) => numbers.get(pageId);
  const currentNumber = useSlice(viewPosition, ({ current }) => current + 1);
  const [drop, setDrop] = useState<{ id: string; position: DropPosition }>();
  const dragged = useRef<string>(undefined);
  const list = useRef<HTMLDivElement>(null);
  const prefix = useId();
  const selectedId = selected?.node.id;
  // Only one bookmark is marked, though many may lead there: rather the one that the user has chosen.
  const leadsHere = ({ pageId }: Bookmark) => numbers.get(pageId ?? '') === currentNumber;
  const current =
    selected && leadsHere(selected.node) ? selected.node : lines.find(({ node }) => leadsHere(node))?.node;

  // biome-ignore lint/correctness/useExhaustiveDependencies: those that have been read come before a new one
  useEffect(() => {
    if (selectedId) document.getElementById(prefix + selectedId)?.scrollIntoView({ block: 'nearest' });
  }, [prefix, selectedId, isComplete]);

  const rowOf = ({ target }: MouseEvent) => (target as Element).closest('[role=treeitem]');
  const lineOf = (event: MouseEvent) => lines.find(({ node }) => prefix + node.id === rowOf(event)?.id);
  const isOn = ({ target }: MouseEvent, selector: string) => !!(target as Element).closest(selector);

  function click(event: MouseEvent) {
    const line = lineOf(event);
    if (!line || isOn(event, 'input')) return;
    if (isOn(event, '.bookmark-fold')) return expand(line.node, !line.expanded);
    select(line.node.id);
    if (event.detail === 2) bookmarks.startRenaming(line.node.id);
    else onGo(line.node);
  }

  function openMenu(event: MouseEvent) {
    const line = lineOf(event);
    if (isOn(event, 'input')) return;
    event.preventDefault();
    if (line) select(line.node.id);
    if (line ?? selected) onMenu({ x: event.clientX, y: event.clientY });
  }

  function takeKey(press: KeyboardEvent) {
    if (press.target !== press.currentTarget || press.ctrlKey || press.shiftKey) return;
    const at = lines.findIndex(({ node }) => node.id === selectedId);
    const line = lines[at];
    const goTo = (index: number) => select(lines[index]?.node.id ?? selectedId);
    const actions: Record<string, (() => unknown) | undefined> = {
      ArrowUp: () => goTo(Math.max(at - 1, 0)),
      ArrowDown: () => goTo(at + 1),
      Home: () => goTo(0),
      End: () => goTo(lines.length - 1),
      // Taken also without a selection: the window would take the key for the selected pages.
      Delete: bookmarks.remove,
      ...(line && {
        ArrowRight: () => (line.expanded ? goTo(at + 1) : expand(line.node, true)),
        ArrowLeft: () => (line.expanded ? expand(line.node, false) : select(selected?.parent?.id ?? selectedId)),
        Enter: () => onGo(line.node),
        F2: () => bookmarks.startRenaming(),
        'Alt+ArrowUp': () => bookmarks.shift('up'),
        'Alt+ArrowDown': () => bookmarks.shift('down'),
      }),
    };
    const action = actions[press.altKey ? `Alt+${press.key}` : press.key];
    if (!action) return;
    press.preventDefault();
    action();
  }

  function placeOf(drag: DragEvent) {
    const [node, box] = [lineOf(drag)?.node, rowOf(drag)?.getBoundingClientRect()];
    if (!dragged.current || !node || !box || node.id === dragged.current) return undefined;
    drag.preventDefault();
    const height = (drag.clientY - box.top) / box.height;
    return { node, position: height < 0.3 ? 'before' : height > 0.7 ? 'after' : 'inside' } as const;
  }

  const drags = {
    onDragStart(drag: DragEvent) {
      dragged.current = lineOf(drag)?.node.id;
      drag.dataTransfer.setData('text/plain', dragged.current ?? '');
      drag.dataTransfer.effectAllowed = 'move';
    },
    onDragOver(drag: DragEvent) {
      const place = placeOf(drag);
      const isSame = place?.node.id === drop?.id && place?.position === drop?.position;
      if (!isSame) setDrop(place && { id: place.node.id, position: place.position });
    },
    onDragLeave: () => setDrop(undefined),
    onDrop(drag: DragEvent) {
      const place = placeOf(drag);
      if (place && dragged.current) bookmarks.drop(dragged.current, place.node, place.position);
      drags.onDragEnd();
    },
    onDragEnd() {
      dragged.current = undefined;
      setDrop(undefined);
    },
  };

  return (
    <div
      ref={list}
      role="tree"
      tabIndex={0}
      aria-label={t('Plan du document')}
      aria-activedescendant={selectedId && prefix + selectedId}
      className={classes(`bookmark-list text-${size}`, wrap && 'wraps')}
      onClick={click}
      onContextMenu={openMenu}
      onKeyDown={takeKey}
      {...drags}
    >
      {lines.map(line => {
        const { id, title } = line.node;
        return (
          <BookmarkRow
            key={id}
            {...line}
            id={prefix + id}
            leadsTo={describeBookmark(line.node, numberOf) + describeChain(line.node.then, numberOf)}
            selected={id === selectedId}
            current={highlightCurrent && id === current?.id}
            drop={drop?.id === id ? drop.position : undefined}
            draggable={editable && id !== renamedId}
          >
            {id === renamedId && (
              <InlineField
                label={t('Titre du signet')}
                text={title}
                spellCheck
                onDone={(typed, byKey) => {
                  bookmarks.endRenaming(line.node, typed);
                  if (byKey) list.current?.focus();
                }}
              />
            )}
          </BookmarkRow>
        );
      })}
    </div>
  );
}

interface BookmarkRowProps extends BookmarkLine {
  id: string;
  leadsTo: string;
  selected: boolean;
  /** The bookmark is marked as that of the page shown. */
  current: boolean;
  drop?: DropPosition;
  draggable: boolean;
  /** In place of its title. */
  children: ReactNode;
}

const BookmarkRow = memo((row: BookmarkRowProps) => {
  const { node, level, expanded, drop } = row;
  const { title, children } = node;
  const hasChildren = children.length > 0;
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the tree has the focus, and names its active line
    <div
      id={row.id}
      role="treeitem"
      aria-level={level}
      aria-posinset={row.index + 1}
      aria-setsize={row.count}
      aria-selected={row.selected}
      aria-current={row.current || undefined}
      aria-expanded={hasChildren ? expanded : undefined}
      className={classes('bookmark', drop && `drop-${drop}`)}
      style={{ paddingLeft: 14 * (level - 1) }}
      draggable={row.draggable}
    >
      {hasChildren && (
        <span className="bookmark-fold" title={expanded ? t('Replier') : t('Déplier')} aria-hidden="true">
          <Icon name={expanded ? 'chevronDown' : 'chevronRight'} />
        </span>
      )}
      {row.children || <BookmarkTitle {...node} tooltip={`${title}\n${row.leadsTo}`} />}
    </div>
  );
});
