import { type KeyboardEvent, memo, useMemo, useRef } from 'react';
import type { PageLayout } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import { classes } from '../../kit/classes';
import { startRowDrag, useRowDrop } from '../../kit/gestures/rowDrags';
import { onEnter } from '../../kit/keys/onEnter';
import { type ListedFile, troubleOf, wrongPages } from './fileList';
import { useNearItems } from './useNearItems';

interface RowActions {
  onSelect(key: string): void;
  onRange(key: string, range: string): void;
  /** The selected one. */
  onRemove(): void;
  /** Puts the one just before the other, or at the end. */
  onMove(key: string, targetKey?: string): void;
}

interface FileRowsProps {
  files: readonly ListedFile[];
  selected: string | undefined;
  /** The actions stay the same, so that a change of one row draws no other. */
  actions: RowActions;
}

const ROW_PX = 32;
const DRAG_TYPE = 'application/x-ostrel-combined-file';

function layoutRows(count: number): PageLayout {
  const boxes = Array.from({ length: count }, (_, index) => {
    const top = index * ROW_PX;
    return { index, left: 0, top, width: 0, height: ROW_PX, rowBottom: top + ROW_PX };
  });
  return { boxes, width: 0, height: count * ROW_PX };
}

export function FileRows({ files, selected, actions }: FileRowsProps) {
  const list = useRef<HTMLDivElement>(null);
  const layout = useMemo(() => layoutRows(files.length), [files.length]);
  const at = files.findIndex(({ key }) => key === selected);
  const { isThere, onScroll, focusNext } = useNearItems(list, layout, at, true);
  const end = useRowDrop(DRAG_TYPE, key => actions.onMove(key));

  /** Tab reaches the selected name and its range; the arrows go on in the same column. */
  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const column = press.target instanceof HTMLInputElement ? 'input' : 'button';
    if (press.ctrlKey || press.altKey || press.shiftKey) return;
    const step = { ArrowUp: -1, ArrowDown: 1 }[press.key];
    if (press.key === 'Delete' && column === 'button') {
      // The row next to a removed one gets the focus.
      focusNext(column);
      actions.onRemove();
    } else if (step) {
      const next = files[at + step];
      if (next) {
        focusNext(column);
        actions.onSelect(next.key);
      }
    } else return;
    press.preventDefault();
  }

  return (
    <div
      ref={list}
      className={classes('combine-list', end.isTarget && 'drop-at-end')}
      onScroll={onScroll}
      {...end.handlers}
    >
      <ol
        className="combine-files"
        style={{ height: layout.height }}
        aria-label={t('Fichiers à combiner')}
        onKeyDown={takeKey}
      >
        {files.map(
          (file, index) =>
            isThere(index) && (
              <FileRow
                key={file.key}
                file={file}
                index={index}
                count={files.length}
                isSelected={index === at}
                isStop={index === Math.max(at, 0)}
                actions={actions}
              />
            ),
        )}
      </ol>
    </div>
  );
}

const stateOf = ({ toConvert, pages }: ListedFile) =>
  toConvert ? t('à convertir') : pages === undefined ? '…' : t('{n} page(s)', { n: pages });

interface FileRowProps {
  file: ListedFile;
  index: number;
  count: number;
  isSelected: boolean;
  isStop: boolean;
  actions: RowActions;
}

const FileRow = memo(({ file, index, count, isSelected, isStop, actions }: FileRowProps) => {
  const { key, name, location, folder, range, lock, stale } = file;
  const { isTarget, handlers } = useRowDrop(DRAG_TYPE, moved => actions.onMove(moved, key));
  const trouble = troubleOf(file);
  const state = trouble ?? (lock ? t('protégé') : stateOf(file));
  const tabIndex = isStop ? 0 : -1;

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: its name is a button
    <li
      className={classes(isSelected && 'selected', isTarget && 'drop-before')}
      style={{ top: index * ROW_PX, height: ROW_PX }}
      aria-posinset={index + 1}
      aria-setsize={count}
      draggable
      onClick={({ target }) => target instanceof HTMLInputElement || actions.onSelect(key)}
      onDragStart={drag => startRowDrag(drag, DRAG_TYPE, key)}
      {...handlers}
    >
      <button type="button" className="plain" title={location ?? name} aria-current={isSelected} tabIndex={tabIndex}>
        <span>{index + 1}.</span>
        <span className="combine-name">
          {folder && `${folder.split('/').join(' › ')} › `}
          {name}
          {stale && <span className="hint"> {t('(version enregistrée)')}</span>}
        </span>
      </button>
      <span id={key} className={classes('combine-state', trouble ? 'trouble' : 'hint')} title={trouble}>
        {state}
      </span>
      <input
        // The text of a field is selected by dragging, so its row isn't dragged then.
        draggable
        onDragStart={drag => {
          drag.preventDefault();
          drag.stopPropagation();
        }}
        value={range}
        placeholder={t('toutes les pages')}
        aria-label={t('Pages de {name}', { name })}
        aria-describedby={key}
        aria-invalid={!!wrongPages(file)}
        tabIndex={tabIndex}
        onChange={({ target }) => actions.onRange(key, target.value)}
        // Enter combines nothing yet: other files may want their pages too.
        onKeyDown={onEnter(() => actions.onSelect(key))}
      />
    </li>
  );
});
