import { writeCsv } from '../forms/data/csv';
import { t } from '../i18n';
import type { FileHit } from './fileHits';
import { kindLabel } from './hitGroups';

/** A row for each hit, for spreadsheets. */
export const hitsCsv = (hits: readonly FileHit[]) =>
  writeCsv([
    [t('Fichier'), t('Chemin du fichier'), t('Page'), t('Type'), t('Avant'), t('Trouvé'), t('Après')],
    ...hits.map(({ name, location, pageNumber, kind, excerpt: { before, match, after } }) => [
      name,
      location,
      pageNumber === null ? '' : String(pageNumber),
      kindLabel(kind),
      before,
      match,
      after,
    ]),
  ]);
