import { t } from '../i18n';
import type { Dialogs } from '../shell/shell';
import { commandArg, fileArgs, isBackgroundStart, SAFE_SWITCH, type ShortcutCommand } from './arguments';
import type { Instance } from './instance';

/** Explorer opens several files with one launch each; they arrive as one batch. */
const EXPLORER_GROUPING_MS = 300;

export interface RunningProgram {
  dialogs: Dialogs;
  windowCount(): number;
  /** Brings the front window forward, or opens one, and hands it the files. */
  openFromExplorer(paths: string[]): void;
  sendCommand(command: ShortcutCommand): void;
  quit(): void;
}

/** Answers whoever starts the program while it runs. The files of those who came during the start join its first window. */
export function answerLaunches(instance: Instance, program: RunningProgram) {
  let files: string[] = [];
  let grouping: NodeJS.Timeout | undefined;

  function openFiles() {
    clearTimeout(grouping);
    const opened = files;
    files = [];
    program.openFromExplorer(opened);
  }

  instance.onLaunch(args => {
    const command = commandArg(args);
    if (args.includes(SAFE_SWITCH)) startSafely(program);
    else if (command) {
      program.openFromExplorer([]);
      program.sendCommand(command);
    } else if (!isBackgroundStart(args)) {
      files.push(...fileArgs(args));
      clearTimeout(grouping);
      grouping = setTimeout(openFiles, EXPLORER_GROUPING_MS);
    }
  });
  if (grouping) openFiles();
}

/** Only a new process can start safely: the one that asked takes over when no window is lost by it. */
function startSafely({ windowCount, quit, openFromExplorer, dialogs }: RunningProgram) {
  if (windowCount() === 0) return quit();
  openFromExplorer([]);
  void dialogs.message(null, {
    kind: 'info',
    title: 'Ostrel PDF',
    message: t('Ostrel PDF est déjà ouvert.'),
    detail: t(
      'Pour un démarrage sans échec, quittez d’abord Ostrel PDF (Fichier › Quitter), puis relancez « Ostrel PDF - Démarrage sans échec ».',
    ),
    buttons: ['OK'],
  });
}
