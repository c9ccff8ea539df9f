// The readable part of the report for the support. Like the journal it is French in every language.
import type { CrashCause, ReportOrigin } from '../../bridge/journal';
import { formatDuration, formatSize } from '../../shared/quantities';
import { localTime } from './journalLine';

export interface ReportInfo {
  format: 1;
  createdAt: string;
  createdLocal: string;
  origin: ReportOrigin;
  cause: CrashCause | null;
  software: {
    version: string;
    packaged: boolean;
    browser: string;
    node: string;
    language: string;
    startedAt: string;
    uptimeMs: number;
    safeMode: boolean;
    program: string;
    profile: string;
    journal: string;
  };
  machine: {
    host: string;
    windows: string;
    cpu: string;
    cores: number;
    memoryTotal: number;
    memoryFree: number;
    /** Of the core and the tabs. */
    appMemory: number;
    appProcesses: number;
    displays: { width: number; height: number; scale: number; primary: boolean }[];
  };
  graphics: { acceleration: string; features: Record<string, string>; devices: string[]; renderer: string };
  settings: string[];
  files: { name: string; size: number }[];
  minidump: { name: string; at: string; size: number } | null;
}

export const ORIGINS: Record<ReportOrigin, string> = {
  aide: 'Aide › Journal et rapport',
  plantage: 'fenêtre de plantage',
  'ecran-erreur': 'écran d’erreur d’un onglet',
  'ecran-secours': 'écran de secours de l’interface',
};

const CRASH_TITLES: Record<CrashCause['kind'], string> = {
  onglet: 'L’affichage d’un onglet s’est arrêté ; l’onglet a été rechargé',
  'ecran-erreur': 'L’interface d’un onglet ne démarre pas (écran d’erreur affiché)',
  affichage: 'L’affichage ne peut pas démarrer, même l’écran d’erreur (boîte de Windows affichée)',
  principal: 'Erreur non gérée du processus principal',
  'arret-brutal': 'Ostrel PDF s’est arrêté brutalement lors de la session précédente',
};

export function reportText(info: ReportInfo, journalEnd: string, address: string) {
  const { cause, software, machine, graphics, minidump } = info;
  const screens = machine.displays.map(
    ({ width, height, scale, primary }) =>
      `${width}×${height} à ${Math.round(scale * 100)} %${primary ? ' (principal)' : ''}`,
  );
  const sections: Record<string, string[]> = {
    Cause: cause
      ? [CRASH_TITLES[cause.kind], `Le ${localTime(cause.at)}`, ...cause.detail.split('\n').map(line => `  ${line}`)]
      : ['Aucun plantage noté pendant cette session (voir la fin du journal).'],
    Logiciel: [
      `Ostrel PDF ${software.version} (${software.packaged ? 'installé' : 'développement'})`,
      `${software.browser || 'navigateur inconnu'} · Node.js ${software.node}`,
      `Langue de l’interface : ${software.language}`,
      `Démarré le ${localTime(software.startedAt)} (depuis ${formatDuration(software.uptimeMs)})${software.safeMode ? ', démarrage sans échec' : ''}`,
      `Programme : ${software.program}`,
      `Profil : ${software.profile}`,
      `Journal : ${software.journal}`,
    ],
    Poste: [
      `Windows : ${machine.windows}`,
      `Processeur : ${machine.cpu} (${machine.cores} cœur(s) logique(s))`,
      `Mémoire : ${formatSize(machine.memoryTotal)}, dont ${formatSize(machine.memoryFree)} libres ; Ostrel PDF : ${formatSize(machine.appMemory)} (${machine.appProcesses} processus)`,
      `Écrans : ${screens.join(' ; ') || 'inconnus'}`,
    ],
    'Carte graphique': [
      `Accélération matérielle : ${graphics.acceleration}`,
      ...(graphics.devices.length ? graphics.devices : ['inconnue']).map(device => `Carte : ${device}`),
      ...(graphics.renderer ? [`Rendu : ${graphics.renderer}`] : []),
      `État : ${
        Object.entries(graphics.features)
          .map(pair => pair.join(' '))
          .join(', ') || 'inconnu'
      }`,
    ],
    Réglages: info.settings,
    'Fichiers joints': [
      ...info.files.map(({ name, size }) => `${name} (${formatSize(size)})`),
      minidump
        ? `Dernier rapport de plantage de Chromium : ${minidump.name} du ${localTime(minidump.at)} (${formatSize(minidump.size)})`
        : 'Aucun rapport de plantage de Chromium (minidump) sur ce poste.',
    ],
    'Fin du journal': [journalEnd.trimEnd() || '(journal vide)'],
  };
  return [
    'RAPPORT D’OSTREL PDF',
    `Créé le ${info.createdLocal} sur le poste ${machine.host}, depuis : ${ORIGINS[info.origin]} (format ${info.format})`,
    `À envoyer à ${address}`,
    ...Object.entries(sections).flatMap(([title, lines]) => ['', `== ${title} ==`, ...lines]),
    '',
  ].join('\n');
}
