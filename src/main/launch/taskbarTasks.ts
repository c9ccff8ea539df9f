import { french } from '../../core/i18n';
import { t } from '../i18n';
import { isPackaged } from '../journal/startupLines';
import type { ShellWindow } from '../shell/shell';
import type { RunTool } from '../tools/runTool';
import { hasHelper } from '../tools/toolPath';
import type { ShortcutCommand } from './arguments';
import { launchArguments } from './relaunch';

const TASKS: readonly { command: ShortcutCommand; title: string; description: string }[] = [
  { command: 'open', title: french('Ouvrir un PDF…'), description: french('Ouvrir un ou plusieurs PDF') },
  {
    command: 'fromFile',
    title: french('Créer un PDF à partir d’un fichier…'),
    description: french('Images, Word, Excel, PowerPoint, e-mails, pages web'),
  },
  {
    command: 'add',
    title: french('Combiner des PDF…'),
    description: french('Réunir plusieurs fichiers en un seul PDF'),
  },
  { command: 'scan', title: french('Numériser…'), description: french('Créer un PDF avec le scanner') },
  {
    command: 'batch',
    title: french('Traitement par lots…'),
    description: french('Les mêmes opérations sur plusieurs fichiers'),
  },
];

/** What the installed program offers in the menu of its button in the taskbar, also while it does not run. */
export async function setTaskbarTasks(window: Pick<ShellWindow, 'bounds' | 'handle'>, runTool: RunTool) {
  if (!isPackaged() || !hasHelper()) return;
  // It has its handle once it stands on the screen, and only then answers.
  await window.bounds().catch(() => {});
  const handle = window.handle();
  if (!handle) return;
  const tasks = TASKS.map(({ command, title, description }) => ({
    title: t(title),
    description: t(description),
    arguments: [...launchArguments(), `--commande=${command}`],
  }));
  await runTool('barre-taches', ['--exe', process.execPath, '--fenetre', handle], {
    input: JSON.stringify(tasks),
    givesWay: true,
  }).catch(() => {}); // the tasks of the last start stay, and the journal has the reason
}
