import { join } from 'node:path';
import { isRecord } from '../../../shared/json';
import { t } from '../../i18n';
import { note } from '../../journal/journal';
import { jsonFile } from '../../jsonFile';
import type { IconLook, StatusArea, StatusIcon } from '../../system/statusIcon/statusIcon';
import { type StartsAtLogOn, startsAtLogOn } from './startAtLogOn';

interface Needs {
  profile: string;
  status: StatusArea;
  /** The printer is installed. */
  isPresent(): boolean;
  /** Prints are received. */
  isWatching(): boolean;
  /** Brings a window forward, or opens one. */
  showProgram(): void;
  openInbox(): void;
  quit(): void;
  atLogOn?: StartsAtLogOn;
}

/** Whether the program stays without a window, ready for prints, and how the user sees that. */
export function createResidentMode(needs: Needs) {
  const { profile, status, isPresent, isWatching, showProgram, openInbox, quit, atLogOn = startsAtLogOn } = needs;
  const file = jsonFile(join(profile, 'imprimante.json'));
  let icon: StatusIcon | undefined;

  function residentEnabled() {
    if (!isPresent()) return false;
    const stored = file.read();
    return !isRecord(stored) || stored.resident !== false;
  }
  const mayStay = () => residentEnabled() && status.hasIcons();
  const keepAlive = () => isWatching() && mayStay();

  const look = (): IconLook => ({
    tooltip: t('Ostrel PDF — imprimante prête'),
    menu: [
      { label: t('Ouvrir Ostrel PDF'), run: showProgram },
      { label: t('Impressions reçues'), run: openInbox },
      'separator',
      { label: t('Quitter Ostrel PDF'), run: quit },
    ],
    onClick: showProgram,
  });

  /** The icon and the start with the system follow what is there. */
  function refresh(isAsked = false) {
    void atLogOn(mayStay(), isAsked).catch(({ message }) =>
      note('AVERT', 'imprimante', `démarrage avec la session non réglé : ${message}`),
    );
    if (!keepAlive()) {
      icon?.remove();
      icon = undefined;
    } else if (icon) icon.change(look());
    else icon = status.addIcon(look());
  }

  return {
    residentEnabled,
    async setResident(on: boolean) {
      file.write({ resident: on });
      refresh(true);
    },
    /** Whether it stays now. */
    keepAlive,
    refresh: () => refresh(),
    /** For the journal, once the start has come so far. */
    noteStart(inBackground: boolean) {
      const end = keepAlive() ? 'reste en arrière-plan' : 'rien à surveiller, fermeture';
      const facts = [
        `imprimante « Ostrel PDF » ${isPresent() ? 'installée' : 'non installée'}`,
        `mode résident ${residentEnabled() ? 'actif' : 'inactif'}`,
        ...(inBackground ? [end] : []),
      ];
      note('INFO', 'démarrage', facts.join(' · '));
    },
    /** For the support, in French. */
    summary() {
      if (!isPresent()) return 'Imprimante « Ostrel PDF » : non installée';
      const stays = residentEnabled() ? 'logiciel gardé en arrière-plan' : 'sans arrière-plan';
      return `Imprimante « Ostrel PDF » : installée, ${stays}`;
    },
  };
}
