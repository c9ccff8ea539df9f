/*
 * Lists the collections, each with a name field and its number of items, and lets the user add,
 * rename and delete them. Edits go out through change as functions of the list. Which collection
 * is current belongs to the caller, and is only asked for through onCurrent.
 */
import { addCollection, removeCollection, renameCollection } from '../../../core/favorites/changes';
import {
  type FavoriteCollection,
  type Favorites,
  MAIN_COLLECTION,
  newFavoriteId,
} from '../../../core/favorites/favorites';
import { t } from '../../i18n';
import { Button } from '../kit/controls/Button';
import { NameInput } from '../kit/controls/DraftInput';
import { Row } from '../kit/controls/fields';
import type { ChangeFavorites } from './FavoritesDialog';

interface CollectionListProps {
  collections: Favorites;
  current: FavoriteCollection;
  onCurrent(id: string): void;
  change: ChangeFavorites;
}

export function CollectionList({ collections, current, onCurrent, change }: CollectionListProps) {
  // The main collection cannot be deleted: it takes in the documents of a deleted one and is the
  // one shown afterwards.
  const isMain = current.id === MAIN_COLLECTION;
  function add() {
    // Made before the change, so that the same id can select the new collection right after.
    const id = newFavoriteId();
    change(list => addCollection(list, id, t('Nouvelle collection')));
    // Runs even if the change failed, as FavoritesDialog catches the error. The id then matches
    // nothing and the first collection is shown.
    onCurrent(id);
  }
  return (
    <>
      <ul aria-label={t('Collections')} className="favorite-list">
        {collections.map(({ id, name, items }) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: its name has the focus
          <li key={id} aria-current={id === current.id} className="favorite-collection" onClick={() => onCurrent(id)}>
            <NameInput
              label={t('Nom de la collection {name}', { name })}
              name={name}
              onFocus={() => onCurrent(id)}
              onRename={typed => change(list => renameCollection(list, id, typed))}
            />
            <span className="hint">{items.length}</span>
          </li>
        ))}
      </ul>
      <Row>
        <Button onClick={add}>{t('Nouvelle collection')}</Button>
        <Button
          disabled={isMain}
          title={
            isMain
              ? t('La collection « Favoris » ne se supprime pas')
              : t('Supprimer la collection (ses documents rejoignent « Favoris »)')
          }
          onClick={() => {
            change(list => removeCollection(list, current.id));
            // The id that was current is gone with its collection, so another must be selected.
            onCurrent(MAIN_COLLECTION);
          }}
        >
          {t('Supprimer')}
        </Button>
      </Row>
    </>
  );
}
