/*
 * Translates the state of the watched folder and the scan inbox into a tooltip, a menu and a click
 * action. It keeps nothing itself: the actions are handed in, and each entry just calls one of
 * them. At least one of the two should be on, since the texts and the click take the inbox for
 * granted when no folder is watched.
 */
import type { AutomationState } from '../../bridge/automation';
import { t } from '../i18n';
import type { IconLook } from '../system/statusIcon/statusIcon';

export type AutomationCommand = 'watchTasks' | 'watchPause' | 'scanInbox';

interface Actions {
  /** Runs a command in the window. */
  run(command: AutomationCommand): void;
  showProgram(): void;
}

/** How the icon looks for what works by itself, and what it offers. */
export const automationLook = ({ watch, inbox }: AutomationState, { run, showProgram }: Actions): IconLook => ({
  tooltip: tooltipFor(watch),
  menu: [
    ...(watch
      ? [
          { label: t('Tâches du dossier surveillé…'), run: () => run('watchTasks') },
          {
            label: watch.paused ? t('Reprendre la surveillance') : t('Suspendre la surveillance'),
            // The same command for both labels; only the wording depends on the pause.
            run: () => run('watchPause'),
          },
        ]
      : []),
    ...(inbox ? [{ label: t('Boîte de réception des numérisations…'), run: () => run('scanInbox') }] : []),
    'separator',
    { label: t('Afficher Ostrel PDF'), run: showProgram },
  ],
  onClick: () => run(watch ? 'watchTasks' : 'scanInbox'),
});

/**
 * A pause hides the counts. Otherwise those of 0 are left out: 2 running, 0 waiting and 1 failed
 * give "2 en cours, 1 en échec".
 */
function tooltipFor(watch: AutomationState['watch']) {
  if (!watch) return t('Ostrel PDF — boîte de réception des numérisations');
  const { paused, running, waiting, failed } = watch;
  if (paused) return t('Ostrel PDF — dossier surveillé en pause');
  const x = [
    running && t('{n} en cours', { n: running }),
    waiting && t('{n} en attente', { n: waiting }),
    failed && t('{n} en échec', { n: failed }),
  ]
    .filter(Boolean)
    .join(', ');
  return x ? t('Ostrel PDF — dossier surveillé : {x}', { x }) : t('Ostrel PDF — dossier surveillé actif');
}
