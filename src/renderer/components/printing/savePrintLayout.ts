/*
 * Saves the laid-out sheets as a PDF through saveCopy, with bytes from printBytes and a name that
 * tells the kind of layout. Afterwards one message is chosen. Pages that still contain what lies
 * outside the printed part are told first, then pages of damaged files that became pictures, and
 * otherwise just the location.
 */
import type { ImpositionOptions } from '../../../core/printing/printLayout';
import { t } from '../../i18n';
import { baseName, documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { saveCopy } from '../files/saving/saveCopy';
import { printBytes } from './printBytes';
import type { PrintChoice, PrintedDocument } from './printChoice';

/**
 * The record covers every kind of imposition, so a new kind without a name here does not compile.
 */
const NAMES: Readonly<Record<ImpositionOptions['kind'], string>> = {
  booklet: 'livret',
  repeat: t('répétition'),
  cutStack: t('piles coupées'),
  nup: 'planches',
};

/** Saves the sheets as they would be printed, protected as the document is. */
export const savePrintLayout = (app: AppWindow, choice: PrintChoice) =>
  app.run(t('enregistrement'), app =>
    saveCopy(app, {
      of: 'sheets',
      name: `${app.get(baseName)} (${choice.imposition ? NAMES[choice.imposition.kind] : 'impression'}).pdf`,
      make: app => printBytes(app, choice, { isFile: true, onProgress: app.track(t('Préparation des feuilles')) }),
      says({ hiding }, location) {
        if (hiding)
          return t(
            'Mise en page enregistrée, mais {hiding} {hiding|page contient|pages contiennent} encore ce qui est en dehors de la partie imprimée. Caviardez d’abord ce que personne ne doit lire.',
            { hiding },
          );
        const count = picturedPages(choice.document ?? app.get(documentState), choice.pages);
        return count
          ? t(
              'Mise en page enregistrée, mais {count} {count|page d’un fichier endommagé est une image|pages d’un fichier endommagé sont des images}, où rien ne se recherche.',
              { count },
            )
          : t('Mise en page enregistrée : {location}', { location });
      },
    }),
  );

/**
 * Page numbers count from 1, so number 3 reads pages[2]. A page that is chosen twice counts twice.
 */
function picturedPages({ pages, sources }: PrintedDocument, numbers: readonly number[]) {
  const damaged = new Set(sources.flatMap(({ id, damaged }) => (damaged ? id : [])));
  return numbers.filter(number => damaged.has(pages[number - 1]?.sourceId ?? '')).length;
}
