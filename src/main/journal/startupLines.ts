import { arch, freemem, release, totalmem, type, version } from 'node:os';
import { formatSize } from '../../shared/quantities';
import { VERSION } from '../../shared/version';
import { isProgramFile } from '../programFile';
import type { Shell } from '../shell/shell';
import { note } from './journal';

/** Whether an installer has put the program there. Otherwise it runs from its sources. */
export const isPackaged = () => isProgramFile || process.env.OSTREL_INSTALLED === '1';

const softwareText = () => `Ostrel PDF ${VERSION} (${isPackaged() ? 'installé' : 'développement'})`;

/** Outside Windows, the system's "version" is the date of its kernel. */
export const windowsText = () => [process.platform === 'win32' ? version() : type(), release(), arch()].join(' ');

/** Without the names of files, and without values. */
export function usefulArgs(args: readonly string[]) {
  const switches = args.filter(argument => argument.startsWith('--'));
  const pdfs = args.filter(argument => !switches.includes(argument) && /\.pdf$/i.test(argument)).length;
  const others = args.length - switches.length - pdfs;
  const parts = [
    ...switches.map(argument => (argument.startsWith('--commande=') ? argument : argument.replace(/=.*/s, '=…'))),
    pdfs && `${pdfs} fichier(s) PDF`,
    others && `${others} autre(s)`,
  ];
  return parts.filter(Boolean).join(', ') || 'aucun';
}

export function logStartup(
  acceleration: string,
  args: readonly string[],
  { safeMode, inBackground }: { safeMode: boolean; inBackground: boolean },
) {
  const parts = [
    softwareText(),
    windowsText(),
    `mémoire ${formatSize(totalmem())} dont ${formatSize(freemem())} libres`,
    `accélération matérielle ${acceleration}`,
    `arguments : ${usefulArgs(args)}`,
    safeMode && 'démarrage sans échec',
    inBackground && 'lancement en arrière-plan (imprimante)',
    `processus ${process.pid}`,
  ];
  note('INFO', 'démarrage', parts.filter(Boolean).join(' · '));
}

/** Once there is a page: the engine would start for it. */
export function logGraphics(shell: Pick<Shell, 'engine'>) {
  shell.engine().then(
    ({ features: { gpu_compositing = '?', rasterization = '?', webgl = '?' } }) =>
      note(
        'INFO',
        'carte graphique',
        `composition ${gpu_compositing} · rastérisation ${rasterization} · WebGL ${webgl}`,
      ),
    () => undefined, // the journal does without
  );
}
