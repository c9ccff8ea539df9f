import type { CommandId } from './commands';
import { t } from './i18n';
import type { PickedZone } from './state/viewer/zonePick';
import type { ActionWindow } from './window/appWindow';

/** Answers false when nothing was done, which the status line explains. A function is called once the dialog has gone. */
export type AreaAction = (app: ActionWindow, area: PickedZone) => unknown;

export interface AreaActionInfo {
  label: string;
  title: string;
  /** The dialog closes: there is nothing to read in it afterwards. */
  closes?: boolean;
  /** What the author forbids to this command, he forbids to what does the same here. */
  command?: CommandId;
}

/** What can be done with an area of a page, in the order of its dialog. */
const ACTIONS = {
  copy: {
    label: t('Copier en image'),
    title: t('Image de la zone dans le presse-papiers, à coller dans Word, un e-mail…'),
  },
  save: {
    label: t('Enregistrer l’image…'),
    title: t('Fichier PNG de la zone (216 ppp).'),
  },
  excel: {
    label: t('Vers Excel…'),
    title: t('Tableau de la zone dans un classeur Excel : lignes, colonnes, vrais nombres.'),
    command: 'exportExcel',
  },
  word: {
    label: t('Vers Word…'),
    title: t('Texte, tableaux et images de la zone dans un document Word modifiable.'),
    command: 'exportWord',
  },
  rtf: {
    label: t('Vers WordPerfect…'),
    title: t('Texte de la zone dans un document RTF (WordPerfect, WordPad, Word).'),
    command: 'exportRtf',
  },
  powerpoint: {
    label: t('Vers PowerPoint…'),
    title: t('Diapositive à l’image de la zone (216 ppp).'),
    command: 'exportPowerPoint',
  },
  stamp: {
    label: t('En faire un tampon'),
    title: t('Ajouter la zone à vos tampons (cachet, logo, signature scannée).'),
    closes: true,
  },
  bookmark: {
    label: t('Signet sur cette zone'),
    title: t('Nouveau signet qui affiche exactement cette zone (titre : son texte, s’il y en a).'),
    command: 'bookmarkFromSelection',
    closes: true,
  },
  print: {
    label: t('Imprimer la zone…'),
    title: t('Boîte Imprimer avec cette zone seule.'),
    command: 'print',
    closes: true,
  },
  erase: {
    label: t('Effacer (cache blanc)'),
    title: t(
      'Poser un rectangle blanc sur la zone : le contenu est masqué, pas retiré du fichier (pour le retirer : caviarder).',
    ),
    closes: true,
  },
} satisfies Record<string, AreaActionInfo>;

export type AreaActionId = keyof typeof ACTIONS;

export const AREA_ACTIONS: Readonly<Record<AreaActionId, AreaActionInfo>> = ACTIONS;
