import type { BuildResult } from '../../../core/build/build';
import { t } from '../../i18n';

/** What a build could not write, after a word for what was done: "Enregistré". Empty when nothing is missing. */
export const leftOut = (
  { failedFields, failedTextEdits: count, lostBinaries, missingLetters, pagesAsPictures }: BuildResult,
  done: string,
) =>
  [
    failedFields.length &&
      t('{done}, mais ces champs n’ont pas pu être remplis : {join}', { done, join: failedFields.join(', ') }),
    count &&
      t('{done}, mais {count} modification(s) de texte ou d’objet n’ont pas pu être appliquées.', { done, count }),
    lostBinaries &&
      t('{done}, mais {count} image(s) ou fichier(s) de commentaires sont illisibles et manquent.', {
        done,
        count: lostBinaries,
      }),
    pagesAsPictures &&
      t('{done}, mais le contenu de {count} page(s) caviardée(s) est devenu une image, où rien ne se recherche.', {
        done,
        count: pagesAsPictures,
      }),
    missingLetters.size &&
      t('{done}, mais aucune police installée n’a ces lettres, remplacées par « ? » sur les pages : {letters}', {
        done,
        letters: [...missingLetters].slice(0, 20).join(' '),
      }),
  ]
    .filter(Boolean)
    .join(' — ');
