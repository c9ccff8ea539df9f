import { t } from '../../i18n';
import type { WordExportSettings } from '../../state/exports/wordExport';
import { loadWordFormSettings } from '../../state/exports/wordForm';
import type { AppWindow } from '../../window/appWindow';
import type { Target } from '../files/saving/target';
import { type ExportChoice, watching } from './buildExported';
import { FILE_TYPES } from './fileTypes';
import { saveOutput } from './saveOutput';

type Choice = WordExportSettings & ExportChoice;

/** Saves pages as a Word document, or as plain text. */
export const exportText = (app: AppWindow, kind: 'word' | 'text', choice: Choice, target?: Target) =>
  kind === 'text'
    ? exportAsText(app, choice, target)
    : choice.layout === 'exact'
      ? exportAtLayout(app, choice, target)
      : exportAsWord(app, choice, target);

async function exportAtLayout(app: AppWindow, { pages, open }: Choice, target: Target | undefined) {
  const { exportWordFormFile } = await import('./wordForm/exportWordFormFile');
  return exportWordFormFile(app, loadWordFormSettings(), { pages, target, open });
}

const exportAsWord = (app: AppWindow, choice: Choice, target?: Target) =>
  app.run(t('export Word'), app => {
    const { images, colors, legal, legalNumbers, open } = choice;
    return saveOutput(app, {
      types: [FILE_TYPES.docx],
      target,
      choice,
      open,
      async write(app, { bytes, title, zones }) {
        const { exportWord } = await import('../../pdf/exporting/exportWord');
        const options = { title, images, colors, zones, ...(legal && { legal: legalNumbers }) };
        return exportWord(bytes, options, watching(app, t('Analyse des pages')));
      },
      says({ numberedPages: found }, saved) {
        if (!legal) return t('Exporté : {saved}', { saved });
        if (!found) return t('Exporté : {saved} — aucun numéro de ligne trouvé dans la marge', { saved });
        return legalNumbers === 'ignore'
          ? t('Exporté : {saved} — numéros de ligne retirés sur {found} page(s)', { saved, found })
          : t('Exporté : {saved} — numéros de ligne repris sur {found} page(s)', { saved, found });
      },
    });
  });

const exportAsText = (app: AppWindow, choice: Choice, target?: Target) =>
  app.run(t('export texte'), app =>
    saveOutput(app, {
      types: [FILE_TYPES.txt],
      target,
      choice,
      open: choice.open,
      async write(app, { bytes }) {
        const { exportPlainText } = await import('../../pdf/exporting/exportPlainText');
        return exportPlainText(bytes, choice, watching(app, t('Analyse des pages')));
      },
      says: ({ lost }, saved) =>
        lost
          ? t('Exporté en ANSI : {saved} — {lost} caractère(s) hors du jeu Windows-1252 remplacé(s) par « ? ».', {
              saved,
              lost,
            })
          : t('Exporté : {saved}', { saved }),
    }),
  );
