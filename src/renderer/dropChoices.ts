import type { FileToConvert } from './components/files/incoming/convertFiles';
import { t } from './i18n';
import type { AppWindow } from './window/appWindow';

export interface DropChoice {
  /** Absent for what can become of any files. */
  suits?(app: AppWindow, files: readonly FileToConvert[]): boolean;
  run(app: AppWindow, files: readonly FileToConvert[]): unknown;
}

/** What can become of files that are dropped on a document, in the order in which it is offered. */
export const DROP_CHOICES = {
  combine: t('Les ouvrir en un seul PDF (réunis dans l’ordre)'),
  open: t('Les ouvrir en PDF (un document par fichier)'),
  insert: t('Insérer leurs pages dans le document ouvert'),
  attach: t('Les joindre au document (pièces jointes)'),
  stamp: t('En faire un tampon'),
};

export type DropChoiceId = keyof typeof DROP_CHOICES;
