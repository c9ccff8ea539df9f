/*
 * Shows the details of one favorite: the address of a web page, or the place, page, size and date
 * of a file, and a description that can be edited. The facts of a file are read asynchronously,
 * and one state holds either them or the sentence that stands in for them, so the table can be
 * drawn at once. FavoritesDialog keys this component by favorite, so choosing another starts it
 * afresh.
 */
import { useEffect, useState } from 'react';
import type { FileFacts } from '../../../bridge/files';
import { describeFavorite } from '../../../core/favorites/changes';
import type { Favorite } from '../../../core/favorites/favorites';
import { t, ts } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { useAppWindow } from '../../window/hooks';
import { useDraft } from '../kit/controls/DraftInput';
import { shownDate } from '../kit/shownDate';
import { sizeText } from '../kit/sizeText';
import type { ChangeFavorites } from './FavoritesDialog';

/** Or why there are none. */
async function readFacts(platform: Platform, path: string): Promise<FileFacts | string> {
  // A failed call and an empty entry both count as no facts, and lead to the second question.
  const [facts] = await platform.fileInfo([path]).catch(() => []);
  if (facts) return facts;
  // If this call fails too, isGone is undefined and the file is called inaccessible, not missing.
  const [isGone] = await platform.missingFiles([path]).catch(() => []);
  return isGone ? t('fichier introuvable') : t('fichier inaccessible pour l’instant');
}

interface FavoriteFactsProps {
  favorite: Favorite;
  change: ChangeFavorites;
}

export function FavoriteFacts({ favorite, change }: FavoriteFactsProps) {
  const { id, path, page, url, description = '' } = favorite;
  const { platform } = useAppWindow();
  const [read, setRead] = useState<FileFacts | string>(t('Lecture…'));
  useEffect(() => {
    // Cleared by the cleanup, so an answer that comes after unmounting or for an earlier path is
    // dropped.
    let isShown = true;
    if (path) void readFacts(platform, path).then(facts => isShown && setRead(facts));
    return () => {
      isShown = false;
    };
  }, [platform, path]);

  // A sentence takes the place of the size and leaves modified undefined. A missing file thus
  // shows « fichier introuvable » as its size and has no row for the date.
  const [size, modified] =
    typeof read === 'string' ? [read] : [sizeText(read.size), shownDate(read.modified, 'medium')];
  // Rows without a value are skipped below, such as the page of a favorite that has none.
  const rows = url
    ? [[t('Adresse'), url]]
    : [
        [ts('Emplacement', 'Emplacement (dossier du fichier)'), path],
        [t('Page'), page],
        [t('Taille'), size],
        [t('Modifié le'), modified],
      ];
  return (
    <dl className="facts favorite-facts" aria-label={t('Informations du favori')}>
      {rows.map(
        ([term, value]) =>
          value && (
            <div key={term}>
              <dt>{term}</dt>
              <dd className="copyable">{value}</dd>
            </div>
          ),
      )}
      <div>
        <dt>{t('Description')}</dt>
        <dd>
          <textarea
            spellCheck
            rows={2}
            aria-label={t('Description du favori')}
            {...useDraft(description, typed => change(list => describeFavorite(list, id, typed)))}
          />
        </dd>
      </div>
    </dl>
  );
}
