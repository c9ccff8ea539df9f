/*
 * Shows the state of the watched folder, its tasks and its log, and hands what the user asks for
 * to callbacks. It changes nothing itself: settings, tasks and log come in as props, and only the
 * selected row and the last failure are kept here. The dialog passes its props on whole to the
 * task part, which is drawn only in the tab that does the work; other tabs get a button that leads
 * there. Actions that can fail run through an attempt, whose trouble is shown below the buttons
 * concerned.
 */
import './WatchTasksDialog.css';
import { useMemo, useState } from 'react';
import type { WatchLogEntry } from '../../../../core/watchFolder/watchLog';
import { isWatching, type WatchSettings } from '../../../../core/watchFolder/watchSettings';
import type { WatchTask } from '../../../../core/watchFolder/watchTasks';
import { capitalised } from '../../../../shared/capitalised';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Row, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Heading } from '../../kit/dialogs/Section';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { LogList } from './LogList';
import { TaskList } from './TaskList';

interface WatchTasksDialogProps {
  /** This tab does the work. */
  isPrimary: boolean;
  /** In the tab that does. */
  onShowTasks(): void;
  settings: WatchSettings;
  /**
   * Counts only while the settings have the folder watched; otherwise the dialog says it is
   * stopped and offers no pause button.
   */
  isPaused: boolean;
  /** Why the output folder takes nothing now. */
  closed: string;
  tasks: readonly WatchTask[];
  log: readonly WatchLogEntry[];
  /**
   * Takes the state wanted, not the present one: the button passes the opposite of isPaused.
   */
  onPause(isPaused: boolean): void;
  /** Fails with a sentence. */
  onShowOutput(): Promise<void>;
  onToggle(id: string): void;
  /** Fails with a sentence. */
  onRemove(id: string): Promise<void>;
  /**
   * Gets one id from the button for the selected task, or those of the failed tasks together from
   * the button that counts them.
   */
  onRetry(ids: readonly string[]): void;
  onClearFinished(): void;
  onClearLog(): void;
  /** Fails with a sentence. */
  onSaveLog(): Promise<void>;
  onSettings(): void;
  onClose(): void;
}

/** What becomes of the files that arrive. The work goes on without it. */
export function WatchTasksDialog(props: WatchTasksDialogProps) {
  const { isPrimary, settings, isPaused, tasks, log } = props;
  // For opening the output folder and saving the log. The task buttons have an attempt of their
  // own, so that a failure there shows beside them and not under the log.
  const { trouble, attempt } = useAttempt();
  return (
    <Dialog
      title={t('Surveiller et convertir')}
      size="large"
      className="watch-tasks"
      onClose={props.onClose}
      closeLabel={t('Masquer')}
      cancelTitle={t(
        'La surveillance continue ; la boîte se rouvre par Conversion › Tâches du dossier surveillé ou par l’icône de la zone de notification.',
      )}
      aside={<Button onClick={props.onSettings}>{t('Réglages…')}</Button>}
    >
      <Row>
        <span role="status">{stateOf(settings, isPaused)}</span>
        {isWatching(settings) && (
          <Button onClick={() => props.onPause(!isPaused)}>
            {isPaused ? t('Reprendre la surveillance') : t('Suspendre la surveillance')}
          </Button>
        )}
        {settings.output && (
          <Button icon="open" onClick={() => attempt(props.onShowOutput)}>
            {t('Ouvrir le dossier des PDF')}
          </Button>
        )}
      </Row>
      <Trouble>{capitalised(props.closed)}</Trouble>
      <Heading icon="convert" count={tasks.length || undefined}>
        {t('Tâches')}
      </Heading>
      {isPrimary ? (
        <Tasks {...props} />
      ) : (
        <Row>
          <span className="hint">
            {t(
              'Les fichiers sont convertis par le premier onglet ouvert : ses tâches s’affichent dans sa propre boîte.',
            )}
          </span>
          <Button onClick={props.onShowTasks}>{t('Afficher cet onglet')}</Button>
        </Row>
      )}
      <Heading icon="clock">{t('Journal')}</Heading>
      <LogList log={log} />
      <Row>
        <Button disabled={!log.length} onClick={() => attempt(props.onSaveLog)}>
          {t('Enregistrer le journal (CSV)…')}
        </Button>
        <Button disabled={!log.length} onClick={props.onClearLog}>
          {t('Effacer le journal')}
        </Button>
      </Row>
      <Trouble>{trouble}</Trouble>
    </Dialog>
  );
}

/**
 * The order of the tests matters: a folder that is not watched is called stopped even if a pause
 * is still set, and only a watched one can be paused or active.
 */
function stateOf(settings: WatchSettings, isPaused: boolean) {
  const { input, output } = settings;
  if (!isWatching(settings)) return t('Surveillance arrêtée (Réglages… › Surveiller le dossier).');
  if (isPaused) return t('Surveillance en pause : {input}', { input });
  return t('Surveillance active : {input} → {output}', { input, output });
}

/** After a day, hundreds of files are done: they must not hide those that wait or have failed. */
const openFirst = (tasks: readonly WatchTask[]) => [
  ...tasks.filter(({ state }) => state !== 'done'),
  ...tasks.filter(({ state }) => state === 'done').reverse(),
];

function Tasks({ tasks, onToggle, onRemove, onRetry, onClearFinished }: WatchTasksDialogProps) {
  // Only removal goes through it; the other task buttons call back without waiting for anything.
  const { trouble, attempt } = useAttempt();
  // Holds an id and not the task, because the tasks are replaced by new objects as their state or
  // detail changes.
  const [selected, setSelected] = useState<string>();
  // Tasks a done, b waiting, c done, d failed are shown as b, d, c, a: open ones in their own
  // order, then the finished ones with the last first. The memo keeps the same array while the
  // tasks are unchanged, which lets the list keep its rows too.
  const inOrder = useMemo(() => openFirst(tasks), [tasks]);
  // Looked up anew at each render: once the selected task has left the list, this is undefined,
  // the list gets no selection and its first row can be reached by Tab again.
  const task = tasks.find(({ id }) => id === selected);
  // Without a task the state is undefined, which disables the buttons that use the id, so the
  // fallback id goes to no callback.
  const { id = '', state } = task ?? {};
  const failed = tasks.filter(({ state }) => state === 'failed').map(({ id }) => id);
  // The two states between which the first button switches; a running, failed or done task can't
  // be suspended.
  const isWaiting = state === 'waiting' || state === 'suspended';
  return (
    <>
      <TaskList tasks={inOrder} selected={task?.id} onSelect={setSelected} />
      <Row>
        <Button disabled={!isWaiting} onClick={() => onToggle(id)}>
          {state === 'suspended' ? t('Reprendre la tâche') : t('Suspendre la tâche')}
        </Button>
        <Button
          disabled={!task || state === 'running'}
          title={t(
            'Une tâche en attente est retirée sans conversion : son fichier est rangé dans « Traités », sous-dossier « Non convertis ».',
          )}
          onClick={() => {
            // Deselects before the removal, which may go on for a while after the task has left
            // the list. The id below is the one of this render, so clearing the selection doesn't
            // change what is removed.
            setSelected(undefined);
            void attempt(() => onRemove(id));
          }}
        >
          {t('Supprimer la tâche')}
        </Button>
        <Button disabled={state !== 'failed'} onClick={() => onRetry([id])}>
          {t('Relancer')}
        </Button>
        <Button disabled={!tasks.some(({ state }) => state === 'done')} onClick={onClearFinished}>
          {t('Effacer les tâches terminées')}
        </Button>
        {/* The last, for it goes with its click. */}
        {failed.length > 1 && (
          <Button onClick={() => onRetry(failed)}>{t('Relancer les {n} échecs', { n: failed.length })}</Button>
        )}
      </Row>
      <Trouble>{trouble}</Trouble>
    </>
  );
}
