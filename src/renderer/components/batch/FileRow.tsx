import { type MouseEvent, memo, type ReactNode } from 'react';
import { type BatchRange, batchRangeValid, describeBatchRange } from '../../../core/batch/range';
import { isNamedPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import { keyOf, type ListedFile } from '../../state/batch/fileList';
import { IconButton } from '../kit/Button';
import { classes } from '../kit/classes';
import { startRowDrag, useRowDrop } from '../kit/rowDrags';

export interface RowActions {
  onSelect(key: string): void;
  onCheck(key: string, isChecked: boolean): void;
  onMove(key: string, by: 1 | -1, click: MouseEvent): void;
  /** Puts it where the other one is. */
  onDrop(key: string, targetKey: string): void;
  onRemove(key: string): void;
  onOpen(location: string): void;
  onShow(location: string): void;
}

const DRAG_TYPE = 'application/x-ostrel-batch-file';

interface FileRowProps {
  file: ListedFile;
  phase: 'setup' | 'running' | 'finished';
  isFirst: boolean;
  isLast: boolean;
  isSelected: boolean;
  isChecked: boolean;
  range: BatchRange | undefined;
  status: BatchFileStatus | undefined;
  /** Where its result goes, as far as that is known. */
  target: string;
  actions: RowActions;
}

export const FileRow = memo((props: FileRowProps) => {
  const { file, phase, isSelected, isChecked, range, status, target, actions } = props;
  const { name, location, inside } = file;
  const key = keyOf(file);
  // The Tab key reaches the selected row, and the arrows the others.
  const tabIndex = isSelected ? 0 : -1;
  const place = inside === undefined ? location : t('{name}, dans le porte-documents {location}', { name, location });
  const pages = range && describeBatchRange(range);
  const { isTarget, handlers } = useRowDrop(DRAG_TYPE, dragged => actions.onDrop(dragged, key));

  return (
    // biome-ignore lint/a11y/useSemanticElements lint/a11y/useKeyWithClickEvents: the list draws only those in view, and the name is a button
    <div
      role="listitem"
      className={classes('batch-row', isSelected && 'selected', isTarget && 'drop-target', status?.state)}
      title={target ? `${place}\n→ ${target}` : place}
      draggable={phase === 'setup'}
      onDragStart={drag => startRowDrag(drag, DRAG_TYPE, key)}
      {...handlers}
      onClick={({ target }) => target instanceof HTMLInputElement || actions.onSelect(key)}
    >
      {phase === 'setup' && (
        <input
          type="checkbox"
          aria-label={t('Traiter {name}', { name })}
          tabIndex={tabIndex}
          checked={isChecked}
          onChange={({ target }) => actions.onCheck(key, target.checked)}
        />
      )}
      <div className="batch-file">
        <button type="button" className="plain" aria-current={isSelected} tabIndex={tabIndex}>
          <span>
            {name}
            {inside !== undefined && ` ${t('(porte-documents)')}`}
          </span>
          {range && pages && (
            <span className={batchRangeValid(range) ? 'hint' : 'trouble'}>
              — {batchRangeValid(range) ? pages : t('pages incompréhensibles')}
            </span>
          )}
        </button>
        {phase !== 'setup' && <Outcome {...props} />}
      </div>
      {phase === 'setup' ? <Arranging {...props} tabIndex={tabIndex} /> : <Results {...props} tabIndex={tabIndex} />}
    </div>
  );
});

const Line = ({ className = 'hint', children }: { className?: string; children: ReactNode }) => (
  <p className={className}>{children}</p>
);

function Outcome({ phase, isChecked, status }: FileRowProps) {
  if (!status) return phase === 'finished' && <Line>{isChecked ? t('non traité') : t('non coché')}</Line>;
  if (status.state === 'running') return <Line>{t(status.detail)}</Line>;
  if (status.state === 'stopped') return <Line>{t('arrêté')}</Line>;
  if (status.state === 'failed')
    return (
      <Line className="trouble">
        <Icon name="warning" />
        <span>{status.error}</span>
      </Line>
    );
  return (
    <Line>
      <Icon name="check" />
      <span>
        {status.name}
        {status.note && ` (${t(status.note)})`}
      </span>
    </Line>
  );
}

type ButtonsProps = FileRowProps & { tabIndex: number };

function Arranging({ file, isFirst, isLast, tabIndex, actions }: ButtonsProps) {
  const key = keyOf(file);
  const act = (action: (click: MouseEvent) => void) => (click: MouseEvent) => {
    click.stopPropagation();
    action(click);
  };
  return (
    <>
      <IconButton
        icon="arrowUp"
        label={t('Monter')}
        {...{ tabIndex, 'aria-disabled': isFirst }}
        onClick={act(click => actions.onMove(key, -1, click))}
      />
      <IconButton
        icon="arrowDown"
        label={t('Descendre')}
        {...{ tabIndex, 'aria-disabled': isLast }}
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

function Results({ file, phase, status, tabIndex, actions }: ButtonsProps) {
  const location = status?.state === 'done' && status.location;
  return (
    <>
      {location && (
        <>
          <IconButton
            icon="open"
            label={t('Ouvrir le fichier produit : {location}', { location })}
            tabIndex={tabIndex}
            onClick={() => actions.onOpen(location)}
          />
          <IconButton
            icon="folder"
            label={t('Afficher le dossier')}
            tabIndex={tabIndex}
            onClick={() => actions.onShow(location)}
          />
        </>
      )}
      {phase === 'finished' && isNamedPdf(file) && (
        <button
          type="button"
          className="plain"
          title={t('Ouvrir le fichier d’origine dans l’éditeur : {location}', { location: file.location })}
          tabIndex={tabIndex}
          onClick={() => actions.onOpen(file.location)}
        >
          {t('Source')}
        </button>
      )}
    </>
  );
}
