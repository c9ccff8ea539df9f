import { type KeyboardEvent, type MouseEvent, memo, useEffect, useId, useMemo, useRef, useState } from 'react';
import type { TagNode } from '../../../../core/accessibility/tags/tagTree';
import { t } from '../../../i18n';
import { Icon } from '../../../icons/Icon';
import { classes } from '../../kit/classes';
import { LongList } from '../../kit/lists/LongList';
import { type ContentSpans, isOnPage, type TagLine, tagLines, unfoldedTo } from './tagLines';
import { ROLE_NAMES } from './tagWords';
import type { Tags } from './useTags';

interface TagListProps {
  tags: Tags;
  kids: readonly TagNode[];
  spans: ContentSpans;
  pageOnly: boolean;
  zoneLabel(zone: string): string | undefined;
  onMenu(at: { x: number; y: number }): void;
  onDelete(): void;
}

/** One stop for Tab. A long report has tens of thousands of tags: they have no listeners. */
export function TagList({ tags, kids, spans, pageOnly, zoneLabel, onMenu, onDelete }: TagListProps) {
  const { pageIndex, selected, selectedKey, cutKey, marked, choose, mark, goToContent } = tags;
  const [folds, setFolds] = useState<ReadonlyMap<string, boolean>>(new Map());
  const shownPage = pageOnly ? pageIndex : undefined;
  const lines = useMemo(
    () => tagLines(kids, folds, node => shownPage === undefined || isOnPage(node, shownPage, spans)),
    [kids, folds, shownPage, spans],
  );
  const prefix = useId();
  const idOf = (key: string) => `${prefix}${key}`;
  const at = lines.findIndex(({ key }) => key === selectedKey);
  const line = lines[at];
  /** Where a tag was deleted, the keys go on. */
  const place = useRef(-1);
  useEffect(() => {
    if (at >= 0) place.current = at;
  }, [at]);

  // A new one may lie in one that is folded.
  useEffect(() => {
    if (selectedKey) setFolds(before => unfoldedTo(before, selectedKey));
  }, [selectedKey]);

  const fold = ({ key }: TagLine, isOpen: boolean) => setFolds(before => new Map(before).set(key, isOpen));
  const rowOf = ({ target }: MouseEvent) => (target as Element).closest<HTMLElement>('[data-row]');
  const lineOf = (event: MouseEvent) => lines.find(({ key }) => key === rowOf(event)?.dataset.row);

  function click(event: MouseEvent) {
    const line = lineOf(event);
    if (!line) return;
    if ((event.target as Element).closest('.tag-fold')) return fold(line, !line.isOpen);
    if (event.ctrlKey || event.metaKey) return mark(line.key);
    if (event.detail === 2) goToContent(line.node);
    else choose(line.key);
  }

  function openMenu(event: MouseEvent) {
    event.preventDefault();
    const line = lineOf(event);
    const isByKey = event.button !== 2;
    if (line && !marked.has(line.key) && !(isByKey && line.key === selectedKey)) choose(line.key);
    if (line ?? selected) onMenu({ x: event.clientX, y: event.clientY });
  }

  /** The tags around the chosen one can also be chosen by the keys. */
  function markNeighbour(step: 1 | -1) {
    if (!selected) return;
    const siblings = lines.filter(
      ({ node: { path } }) =>
        path.length === selected.path.length && path.slice(0, -1).every((rank, level) => rank === selected.path[level]),
    );
    const chosen = siblings.flatMap(({ key }, index) => (key === selectedKey || marked.has(key) ? index : []));
    const next = siblings[(step > 0 ? Math.max(...chosen) : Math.min(...chosen)) + step];
    if (next) mark(next.key);
  }

  function takeKey(press: KeyboardEvent) {
    if (press.target !== press.currentTarget || press.ctrlKey || press.altKey) return;
    const goTo = (index: number) => lines[index] && choose(lines[index].key);
    const parent = selectedKey?.split('/').slice(0, -1).join('/');
    const actions: Record<string, (() => unknown) | undefined> = press.shiftKey
      ? { ArrowUp: () => markNeighbour(-1), ArrowDown: () => markNeighbour(1) }
      : {
          ArrowUp: () => goTo(Math.max((line ? at : place.current) - 1, 0)),
          ArrowDown: () => goTo(line ? at + 1 : Math.min(Math.max(place.current, 0), lines.length - 1)),
          Home: () => goTo(0),
          End: () => goTo(lines.length - 1),
          // Taken also without a selection: the window would take the key for the selected pages.
          Delete: onDelete,
          ...(line && {
            ArrowRight: () => (line.isOpen === false ? fold(line, true) : line.isOpen && goTo(at + 1)),
            ArrowLeft: () => (line.isOpen ? fold(line, false) : parent && choose(parent)),
            Enter: () => goToContent(line.node),
          }),
        };
    const action = actions[press.key];
    if (!action) return;
    press.preventDefault();
    action();
  }

  return (
    <LongList
      role="tree"
      tabIndex={0}
      aria-label={t('Balises')}
      aria-multiselectable="true"
      aria-activedescendant={line && idOf(line.key)}
      aria-busy={tags.isBusy}
      className="tag-list"
      rows={lines}
      selectedKey={line?.key}
      arrangement={pageOnly}
      onClick={click}
      onContextMenu={openMenu}
      onKeyDown={takeKey}
    >
      {line => (
        <TagRow
          line={line}
          id={idOf(line.key)}
          isSelected={line.key === selectedKey || marked.has(line.key)}
          isCut={line.key === cutKey}
          zone={line.node.zone && zoneLabel(line.node.zone)}
        />
      )}
    </LongList>
  );
}

interface TagRowProps {
  line: TagLine;
  id: string;
  isSelected: boolean;
  isCut: boolean;
  zone: string | undefined;
}

const TagRow = memo(({ line, id, isSelected, isCut, zone }: TagRowProps) => {
  const { node, level, index, count, isOpen } = line;
  const { role, standard, alt } = node;
  const name = ROLE_NAMES.get(standard) ?? (standard === role ? '' : standard);
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the tree has the focus, and names its active line
    <div
      id={id}
      role="treeitem"
      aria-level={level}
      aria-posinset={index + 1}
      aria-setsize={count}
      aria-selected={isSelected}
      aria-expanded={isOpen}
      className={classes('tag', isCut && 'cut')}
      style={{ paddingLeft: 14 * (level - 1) }}
      title={alt && t('Texte de remplacement : {alt}', { alt })}
    >
      {isOpen !== undefined && (
        <span className="tag-fold" title={isOpen ? t('Réduire') : t('Développer')} aria-hidden="true">
          <Icon name={isOpen ? 'chevronDown' : 'chevronRight'} />
        </span>
      )}
      <span className="tag-text">
        {`<${role}> `}
        <span>{[name, alt && t('« {alt} »', { alt }), zone].filter(Boolean).join(' — ')}</span>
      </span>
    </div>
  );
});
