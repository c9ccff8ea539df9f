import { type DragEvent, type KeyboardEvent, memo, useEffect, useRef, useState } from 'react';
import { t } from '../../../i18n';
import { classes } from '../../kit/classes';
import { hasBadRange, type ListedFile, troubleOf } from './fileList';

interface RowActions {
  onSelect(key: string): void;
  onRange(key: string, range: string): void;
  onRemove(): void;
  /** Puts the one just before the other. */
  onMove(key: string, targetKey: string): void;
}

interface FileRowsProps {
  files: readonly ListedFile[];
  selected: string | undefined;
  /** They stay the same, so that a change of one row draws no other. */
  actions: RowActions;
}

const DRAG_TYPE = 'application/x-ostrel-combined-file';

export function FileRows({ files, selected, actions }: FileRowsProps) {
  const list = useRef<HTMLOListElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is also moved and sorted
  useEffect(() => {
    list.current?.querySelector('[aria-current="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [selected, files.length]);

  /** One stop for Tab each: the selected name and its range. The arrows go from row to row in the same column. */
  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const target = press.target as HTMLElement;
    const isRange = target instanceof HTMLInputElement;
    if (press.ctrlKey || press.altKey || press.shiftKey) return;
    if (press.key === 'Delete' && !isRange) {
      press.preventDefault();
      return actions.onRemove();
    }
    const step = { ArrowUp: -1, ArrowDown: 1 }[press.key];
    const controls = [...press.currentTarget.querySelectorAll<HTMLElement>(isRange ? 'input' : 'button')];
    const next = step && controls[controls.indexOf(target) + step];
    if (!step) return;
    press.preventDefault();
    if (!next) return;
    next.focus();
    actions.onSelect(next.closest('li')?.dataset.key ?? '');
  }

  return (
    <ol ref={list} className="combine-files" aria-label={t('Fichiers à combiner')} onKeyDown={takeKey}>
      {files.map((file, index) => (
        <FileRow
          key={file.key}
          file={file}
          index={index}
          isSelected={file.key === selected}
          isStop={selected === undefined ? index === 0 : file.key === selected}
          actions={actions}
        />
      ))}
    </ol>
  );
}

interface FileRowProps {
  file: ListedFile;
  index: number;
  isSelected: boolean;
  isStop: boolean;
  actions: RowActions;
}

const FileRow = memo(({ file, index, isSelected, isStop, actions }: FileRowProps) => {
  const { key, name, location, folder, range, pages, lock, stale } = file;
  const [isTarget, setTarget] = useState(false);
  const trouble = troubleOf(file);
  const stop = isStop ? 0 : -1;
  const dragged = (drag: DragEvent) => drag.dataTransfer.types.includes(DRAG_TYPE);

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: its name is a button
    <li
      data-key={key}
      className={classes(isSelected && 'selected', isTarget && 'drop-before')}
      draggable
      onClick={({ target }) => target instanceof HTMLInputElement || actions.onSelect(key)}
      onDragStart={drag => {
        drag.dataTransfer.setData(DRAG_TYPE, key);
        drag.dataTransfer.effectAllowed = 'move';
      }}
      onDragOver={drag => {
        if (!dragged(drag)) return;
        drag.preventDefault();
        setTarget(true);
      }}
      onDragLeave={() => setTarget(false)}
      onDrop={drop => {
        setTarget(false);
        if (!dragged(drop)) return;
        drop.preventDefault();
        actions.onMove(drop.dataTransfer.getData(DRAG_TYPE), key);
      }}
    >
      <button
        type="button"
        className="plain"
        title={location ?? name}
        aria-current={isSelected}
        tabIndex={stop}
        onClick={() => actions.onSelect(key)}
      >
        <span>{index + 1}.</span>
        <span className="combine-name">
          {folder && `${folder.split('/').join(' › ')} › `}
          {name}
          {stale && <span className="hint"> {t('(version enregistrée)')}</span>}
        </span>
      </button>
      <span className="hint">
        {lock ? t('protégé') : pages === undefined ? !trouble && '…' : t('{n} page(s)', { n: pages })}
      </span>
      <input
        // A press in it must not drag the row.
        draggable
        onDragStart={drag => {
          drag.preventDefault();
          drag.stopPropagation();
        }}
        value={range}
        placeholder={t('toutes les pages')}
        aria-label={t('Pages de {name}', { name })}
        aria-invalid={hasBadRange(file)}
        tabIndex={stop}
        onChange={({ target }) => actions.onRange(key, target.value)}
      />
      {trouble && <p className="trouble">{trouble}</p>}
    </li>
  );
});
