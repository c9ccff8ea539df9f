import './fileList.css';
import { type KeyboardEvent, type MouseEvent, type ReactNode, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { keyOf, type ListedFile, moved, movedTo, without } from '../../../state/batch/fileList';
import { type FileWork, isToCheck } from '../../../state/batch/fileWork';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { useRowMoves } from '../../kit/gestures/useRowMoves';
import { LongList } from '../../kit/lists/LongList';

export interface RowActions {
  onSelect(key: string): void;
  onMove(key: string, by: 1 | -1, click: MouseEvent): void;
  /** Puts it where the other one is. */
  onDrop(key: string, targetKey: string): void;
  onRemove(key: string): void;
}

/** What each row gets, for its `FileRow`. */
export interface RowPlace {
  file: ListedFile;
  index: number;
  /** Of all files, most of which are not in the page. */
  count: number;
  isSelected: boolean;
  /** Files can be put elsewhere and removed. */
  isOpen: boolean;
  actions: RowActions;
}

interface FileRowsProps extends Pick<RowPlace, 'isOpen'> {
  work: FileWork;
  label: string;
  children(row: RowPlace): ReactNode;
}

/** The list that a dialog works on: with buttons, keys and the mouse it gets another order. */
export function FileRows({ work, label, isOpen, children }: FileRowsProps) {
  const app = useAppWindow();
  const { files, selected } = useSlice(work.files);
  const phase = useSlice(work.run, ({ phase }) => phase);
  const statuses = useSlice(work.run, ({ statuses }) => statuses);
  /** While nobody looks at others, the files that are being worked on stay in view. */
  const [isFollowed, setFollowed] = useState(true);
  const last =
    phase === 'running' && isFollowed && files.findLast(file => statuses.get(keyOf(file))?.state === 'running');
  const look = () => setFollowed(false);
  const meant = useRowMoves<string>();
  /** Once the work is done, the few of hundreds that have failed come first, then those to check. */
  const shown = useMemo(() => {
    if (phase !== 'finished' || isOpen) return files;
    const urgency = (file: ListedFile) => {
      const status = statuses.get(keyOf(file));
      return status?.state === 'failed' ? 2 : status && isToCheck(status) ? 1 : 0;
    };
    return files.toSorted((a, b) => urgency(b) - urgency(a));
  }, [files, phase, isOpen, statuses]);
  const rows = useMemo(
    () => shown.map((file, index) => ({ key: keyOf(file), likelyHeight: phase === 'setup' ? 32 : 48, file, index })),
    [shown, phase],
  );

  const select = (selected: string) => app.set(work.files, { selected });
  // biome-ignore lint/correctness/useExhaustiveDependencies: all that they use stays the same
  const actions = useMemo(
    (): RowActions => ({
      onSelect: select,
      onMove(key, by, click) {
        const row = meant(key, by, click);
        app.set(work.files, { ...moved(app.get(work.files), row, by), selected: row });
      },
      onDrop: (key, targetKey) =>
        app.set(work.files, { ...movedTo(app.get(work.files), key, targetKey), selected: key }),
      onRemove: removed =>
        app.set(
          work.files,
          without(app.get(work.files), key => key === removed),
        ),
    }),
    [],
  );

  /** The arrows go on in the same column. */
  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const step = { ArrowUp: -1, ArrowDown: 1 }[press.key];
    const { currentTarget: list, target } = press;
    if (press.ctrlKey || press.altKey || press.shiftKey || !(target instanceof HTMLElement)) return;
    const at = shown.findIndex(file => keyOf(file) === selected);
    const column = target instanceof HTMLInputElement ? 'input' : '.file-row-name > button';
    const focusSelected = () => list.querySelector<HTMLElement>(`.selected ${column}`)?.focus();
    if (step) {
      const next = shown[at + step];
      if (next) flushSync(() => select(keyOf(next)));
    } else if (press.key === 'Delete' && isOpen && selected) flushSync(() => actions.onRemove(selected));
    else return;
    press.preventDefault();
    focusSelected();
  }

  return (
    <LongList
      role="list"
      aria-label={label}
      className="file-list"
      rows={rows}
      selectedKey={last ? keyOf(last) : selected}
      arrangement={phase}
      onKeyDown={takeKey}
      onWheel={look}
      onPointerDown={look}
    >
      {({ key, file, index }) =>
        children({ file, index, count: files.length, isSelected: key === selected, isOpen, actions })
      }
    </LongList>
  );
}
