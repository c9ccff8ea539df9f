/*
 * Manages the favorites: collections in one section; the documents of the current one, the means
 * to add more and the details of the chosen one in the other. This component holds the two
 * selected ids and the trouble sentence, while the list comes from useFavorites. The children hand
 * functions to change, which applies them to the stored list and shows any error.
 */
import './FavoritesDialog.css';
import { useState } from 'react';
import type { Favorites } from '../../../core/favorites/favorites';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { changeFavorites, useFavorites } from '../../state/files/favorites';
import { useAppWindow } from '../../window/hooks';
import { Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { AddFavorites } from './AddFavorites';
import { CollectionList } from './CollectionList';
import { FavoriteFacts } from './FavoriteFacts';
import { FavoriteList } from './FavoriteList';
import { mailFavorite, openFavorite } from './openFavorite';

/** Changes the list as it is stored now, which another tab may have changed. */
export type ChangeFavorites = (change: (list: Favorites) => Favorites) => void;

export function FavoritesDialog({ onClose }: { onClose(): void }) {
  const app = useAppWindow();
  const collections = useFavorites();
  const [currentId, setCurrentId] = useState<string>();
  const [chosenId, setChosenId] = useState<string>();
  const [trouble, setTrouble] = useState('');
  // Only the id is kept, so each render finds the latest version. Without a choice, or when the
  // collection has gone, the first one is taken.
  const current = collections.find(({ id }) => id === currentId) ?? collections[0];
  // Searched in the current collection only: switching to another hides the details, and coming
  // back shows them again as chosenId is kept.
  const chosen = current?.items.find(({ id }) => id === chosenId);

  const change: ChangeFavorites = edit => {
    // The last trouble is cleared first, or it would remain after an edit that works.
    setTrouble('');
    try {
      changeFavorites(edit);
    } catch (error) {
      // Errors end here as a sentence, so callers carry on after a failed change.
      setTrouble(describeLoadError(error));
    }
  };
  function showFolder(path: string) {
    setTrouble('');
    app.platform.showInFolder(path).catch(error => setTrouble(describeLoadError(error)));
  }

  // Placed after the hooks, which React needs in the same order at each render. It applies only
  // when there is no collection at all.
  if (!current) return null;
  return (
    <Dialog title={t('Gérer les favoris')} size="medium" onClose={onClose}>
      <div className="favorites">
        <Section icon="folder" title={t('Collections')}>
          <CollectionList collections={collections} current={current} onCurrent={setCurrentId} change={change} />
        </Section>
        <Section icon="file" title={t('Documents de « {name} »', { name: current.name })}>
          <FavoriteList
            collections={collections}
            current={current}
            chosen={chosen}
            onChoose={setChosenId}
            onOpen={favorite => {
              // The dialog goes first; the opening carries on with the app taken at render and
              // does not need this component.
              onClose();
              void openFavorite(app, favorite);
            }}
            onMail={favorite => {
              onClose();
              void mailFavorite(app, favorite);
            }}
            onShowFolder={showFolder}
            change={change}
          />
          <AddFavorites key={current.id} collectionId={current.id} change={change} onTrouble={setTrouble} />
          <Trouble>{trouble}</Trouble>
          {chosen && <FavoriteFacts key={chosen.id} favorite={chosen} change={change} />}
        </Section>
      </div>
    </Dialog>
  );
}
