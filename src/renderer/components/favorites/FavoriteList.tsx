/*
 * Draws the favorites of the current collection as rows, each with a name field and buttons to
 * open, mail, reorder, move or remove it. It holds no state: the choice and the opening go to
 * callbacks, and edits go to change. Web favorites have neither the mail nor the folder button,
 * since both need a file on the disk.
 */
import { moveFavorite, removeFavorite, renameFavorite, shiftFavorite } from '../../../core/favorites/changes';
import type { Favorite, FavoriteCollection, Favorites } from '../../../core/favorites/favorites';
import { t } from '../../i18n';
import { IconButton } from '../kit/controls/Button';
import { NameInput } from '../kit/controls/DraftInput';
import { Select } from '../kit/controls/fields';
import type { ChangeFavorites } from './FavoritesDialog';

interface FavoriteListProps {
  collections: Favorites;
  current: FavoriteCollection;
  /**
   * Looked up by FavoritesDialog among the current items, so it is undefined again once that
   * favorite is moved away or removed.
   */
  chosen: Favorite | undefined;
  /**
   * Called by a click on the row and by focus in its name field, so the keyboard can choose too.
   */
  onChoose(id: string): void;
  onOpen(favorite: Favorite): void;
  onMail(favorite: Favorite): void;
  onShowFolder(path: string): void;
  /**
   * Each edit names the favorite by its id, not by its index, so it still finds the right one if
   * the stored list has changed since it was drawn.
   */
  change: ChangeFavorites;
}

export function FavoriteList(props: FavoriteListProps) {
  const { collections, current, chosen, onChoose, onOpen, onMail, onShowFolder, change } = props;
  // An empty collection shows how to fill it instead of a list without rows.
  if (!current.items.length)
    return <p className="hint">{t('Aucun document. Ouvrez un PDF puis Affichage › Favoris › Ajouter aux favoris.')}</p>;
  // The index only disables the arrows at the ends: of three items, the first cannot go up (index
  // 0) and the last cannot go down (index 2).
  return (
    <ul className="favorite-list">
      {current.items.map((favorite, index) => {
        const { id, name, path, page, url } = favorite;
        // The address of a web page or the path of a file, used as tooltip and hint. With a page
        // the hint adds it, as in « /rapport.pdf — page 4 ».
        const place = url ?? path;
        return (
          // biome-ignore lint/a11y/useKeyWithClickEvents: its controls have the focus
          <li key={id} className="favorite" title={place} aria-current={id === chosen?.id} onClick={() => onChoose(id)}>
            <div>
              <NameInput
                label={t('Nom du favori {name}', { name })}
                name={name}
                onFocus={() => onChoose(id)}
                onRename={typed => change(list => renameFavorite(list, id, typed))}
              />
              <p className="hint">{page ? t('{place} — page {page}', { place, page }) : place}</p>
            </div>
            <IconButton icon="open" label={t('Ouvrir')} onClick={() => onOpen(favorite)} />
            {!url && <IconButton icon="sendMail" label={t('Envoyer par e-mail')} onClick={() => onMail(favorite)} />}
            {!url && <IconButton icon="folder" label={t('Afficher le dossier')} onClick={() => onShowFolder(path)} />}
            <IconButton
              icon="arrowUp"
              label={t('Monter')}
              disabled={index === 0}
              onClick={() => change(list => shiftFavorite(list, id, -1))}
            />
            <IconButton
              icon="arrowDown"
              label={t('Descendre')}
              disabled={index === current.items.length - 1}
              onClick={() => change(list => shiftFavorite(list, id, 1))}
            />
            {collections.length > 1 && (
              <Select
                aria-label={t('Ranger dans la collection')}
                title={t('Ranger dans la collection')}
                value={current.id}
                options={collections.map(collection => ({ value: collection.id, label: collection.name }))}
                onChange={target => change(list => moveFavorite(list, id, target))}
              />
            )}
            <IconButton
              icon="dismiss"
              label={t('Retirer des favoris')}
              onClick={() => change(list => removeFavorite(list, id))}
            />
          </li>
        );
      })}
    </ul>
  );
}
