/*
 * Draws the tasks as a listbox in which one row can be reached by Tab and the keys move the
 * selection from there. The selection belongs to the parent: clicks, focus and keys all report an
 * id through onSelect, and the new selected id comes back as a prop. The order of the tasks given
 * is both the order shown and the one the keys follow.
 */
import { type KeyboardEvent, memo, useMemo } from 'react';
import { flushSync } from 'react-dom';
import { STATE_LABELS, type WatchTask } from '../../../../core/watchFolder/watchTasks';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { LongList } from '../../kit/lists/LongList';

interface TaskListProps {
  tasks: readonly WatchTask[];
  selected: string | undefined;
  onSelect(id: string): void;
}

/**
 * Rows to move by. No step is 0, so a missing entry and a falsy one mean the same: a key that is
 * not for the list. The infinite steps rely on the clamp to land on the first or last row.
 */
const STEPS: Partial<Record<string, number>> = {
  ArrowUp: -1,
  ArrowDown: 1,
  PageUp: -10,
  PageDown: 10,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

export function TaskList({ tasks, selected, onSelect }: TaskListProps) {
  const rows = useMemo(() => tasks.map((task, index) => ({ key: task.id, likelyHeight: 32, task, index })), [tasks]);

  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const step = STEPS[press.key];
    const { currentTarget: list } = press;
    if (!step || press.ctrlKey || press.altKey || press.shiftKey) return;
    press.preventDefault();
    // Gives -1 when nothing is selected: the down arrow then goes to row 0, Page Down to row 9,
    // and the up arrow is clamped from -2 to 0.
    const at = tasks.findIndex(({ id }) => id === selected);
    const next = tasks[clamp(at + step, 0, tasks.length - 1)];
    // The new selection must be in the DOM before the next line looks for the selected row;
    // without flushSync it could find the former one and leave the focus there.
    if (next) flushSync(() => onSelect(next.id));
    list.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
  }

  if (!tasks.length)
    return (
      <p className="hint watch-task-list">
        {t('Aucune tâche : les fichiers déposés dans le dossier apparaissent ici.')}
      </p>
    );
  return (
    <LongList
      role="listbox"
      aria-label={t('Tâches')}
      className="watch-task-list"
      rows={rows}
      selectedKey={selected}
      arrangement={undefined}
      onKeyDown={takeKey}
    >
      {({ key, task, index }) => (
        <TaskRow
          task={task}
          index={index}
          count={tasks.length}
          isSelected={key === selected}
          isReached={key === selected || (!selected && index === 0)}
          onSelect={onSelect}
        />
      )}
    </LongList>
  );
}

interface TaskRowProps {
  task: WatchTask;
  index: number;
  count: number;
  isSelected: boolean;
  /** By the Tab key; the arrows reach the others. */
  isReached: boolean;
  onSelect(id: string): void;
}

const TaskRow = memo(({ task, index, count, isSelected, isReached, onSelect }: TaskRowProps) => {
  const { id, name, location, state, detail, results } = task;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list takes the keys
    <div
      role="option"
      aria-selected={isSelected}
      aria-posinset={index + 1}
      aria-setsize={count}
      tabIndex={isReached ? 0 : -1}
      className="watch-task"
      title={location}
      onClick={() => onSelect(id)}
      onFocus={() => onSelect(id)}
    >
      <span>{name}</span>
      <strong className={state}>{t(STATE_LABELS[state])}</strong>
      <span>{[...(state === 'done' ? results : []), detail].filter(Boolean).join(' · ')}</span>
    </div>
  );
});
