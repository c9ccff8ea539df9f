import { type MouseEvent, type ReactNode, useId } from 'react';
import { t } from '../../../i18n';
import { Icon } from '../../../icons/Icon';
import type { BatchFileStatus } from '../../../pdf/batch/runBatch';
import { keyOf } from '../../../state/batch/fileList';
import { classes } from '../../kit/classes';
import { IconButton } from '../../kit/controls/Button';
import { startRowDrag, useRowDrop } from '../../kit/gestures/rowDrags';
import type { RowPlace } from './FileRows';

const DRAG_TYPE = 'application/x-ostrel-listed-file';

interface FileRowProps extends RowPlace {
  status: BatchFileStatus | undefined;
  /** Where the file is, if that is not its own location. */
  place?: string | undefined;
  /** Where its result goes, as far as that is known. */
  target: string;
  /** At the left of its name. */
  before?: ReactNode;
  name: ReactNode;
  /** What has become of it. */
  outcome: ReactNode;
  /** Other buttons. */
  after?: ReactNode;
}

/** The Tab key reaches the selected row, and the arrows the others. */
export const tabIndexOf = (isSelected: boolean) => (isSelected ? 0 : -1);

export function FileRow(props: FileRowProps) {
  const { file, index, count, isSelected, isOpen, status, before, name, outcome, after, actions } = props;
  const outcomeId = useId();
  const key = keyOf(file);
  const place = props.place ?? file.location;
  const target = targetOf(props);
  const { isTarget, handlers } = useRowDrop(DRAG_TYPE, dragged => actions.onDrop(dragged, key));
  return (
    // biome-ignore lint/a11y/useSemanticElements lint/a11y/useKeyWithClickEvents: the list draws only those in view, and the name is a button
    <div
      role="listitem"
      aria-posinset={index + 1}
      aria-setsize={count}
      className={classes('file-row', isSelected && 'selected', isTarget && 'drop-target', status?.state)}
      title={target ? `${place}\n→ ${target}` : place}
      draggable={isOpen}
      onDragStart={drag => startRowDrag(drag, DRAG_TYPE, key)}
      {...handlers}
      onClick={({ target }) => target instanceof HTMLInputElement || actions.onSelect(key)}
    >
      {before}
      <div className="file-row-name">
        <button
          type="button"
          className="plain"
          aria-current={isSelected}
          aria-describedby={outcomeId}
          tabIndex={tabIndexOf(isSelected)}
        >
          {name}
        </button>
        <div id={outcomeId}>{outcome}</div>
      </div>
      {after}
      {isOpen && <Arranging {...props} />}
    </div>
  );
}

/** What is written may have got another name, since there was a file of the first one. */
function targetOf({ status, target }: FileRowProps) {
  if (status?.state === 'done') return status.location;
  return status?.state === 'failed' ? '' : target;
}

export const OutcomeLine = ({ className = 'hint', children }: { className?: string; children: ReactNode }) => (
  <p className={className}>{children}</p>
);

/** What has become of a file that was reached. */
export function Outcome({ status }: { status: BatchFileStatus }) {
  if (status.state === 'running') return <OutcomeLine>{t(status.detail)}</OutcomeLine>;
  if (status.state === 'stopped') return <OutcomeLine>{t('arrêté')}</OutcomeLine>;
  if (status.state === 'failed')
    return (
      <OutcomeLine className="trouble">
        <Icon name="warning" />
        <span>{status.error}</span>
      </OutcomeLine>
    );
  return (
    <OutcomeLine className={status.toCheck ? 'to-check' : 'hint'}>
      <Icon name={status.toCheck ? 'warning' : 'check'} />
      <span>
        {status.name}
        {status.note && ` (${t(status.note)})`}
      </span>
    </OutcomeLine>
  );
}

function Arranging({ file, index, count, isSelected, actions }: RowPlace) {
  const key = keyOf(file);
  const tabIndex = tabIndexOf(isSelected);
  const act = (action: (click: MouseEvent) => void) => (click: MouseEvent) => {
    click.stopPropagation();
    action(click);
  };
  return (
    <>
      <IconButton
        icon="arrowUp"
        label={t('Monter')}
        {...{ tabIndex, 'aria-disabled': index === 0 }}
        onClick={act(click => actions.onMove(key, -1, click))}
      />
      <IconButton
        icon="arrowDown"
        label={t('Descendre')}
        {...{ tabIndex, 'aria-disabled': index === count - 1 }}
        onClick={act(click => actions.onMove(key, 1, click))}
      />
      <IconButton
        icon="dismiss"
        label={t('Retirer de la liste')}
        tabIndex={tabIndex}
        onClick={act(() => actions.onRemove(key))}
      />
    </>
  );
}
