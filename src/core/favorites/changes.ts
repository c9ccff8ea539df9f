// Each change gives a new list, or the same one where there is nothing to change.
import { compact } from '../../shared/compact';
import { samePath } from '../../shared/recentFolders';
import { type Favorite, type Favorites, MAIN_COLLECTION, newFavoriteId } from './favorites';

const changeItems = (list: Favorites, id: string, change: (items: readonly Favorite[]) => readonly Favorite[]) =>
  list.map(collection => (collection.id === id ? { ...collection, items: change(collection.items) } : collection));

const changeFavorite = (list: Favorites, id: string, change: (favorite: Favorite) => Favorite) =>
  list.map(collection => ({
    ...collection,
    items: collection.items.map(favorite => (favorite.id === id ? change(favorite) : favorite)),
  }));

const isSame = (a: Omit<Favorite, 'id'>, b: Omit<Favorite, 'id'>) =>
  a.url === b.url && samePath(a.path, b.path) && (a.page ?? 1) === (b.page ?? 1);

/** A collection holds the same page of a file, or the same address, only once. */
export function addFavorite(list: Favorites, collectionId: string, favorite: Omit<Favorite, 'id'>): Favorites {
  const target = list.find(({ id }) => id === collectionId);
  if (!target || target.items.some(item => isSame(item, favorite))) return list;
  return changeItems(list, collectionId, items => [...items, { id: newFavoriteId(), ...favorite }]);
}

export const removeFavorite = (list: Favorites, id: string): Favorites =>
  list.map(collection => ({ ...collection, items: collection.items.filter(item => item.id !== id) }));

/** To the end of the collection. */
export function moveFavorite(list: Favorites, id: string, collectionId: string): Favorites {
  const moved = list.flatMap(({ items }) => items).find(item => item.id === id);
  if (!moved || !list.some(collection => collection.id === collectionId)) return list;
  return changeItems(removeFavorite(list, id), collectionId, items => [...items, moved]);
}

export const shiftFavorite = (list: Favorites, id: string, step: 1 | -1): Favorites =>
  list.map(collection => {
    const at = collection.items.findIndex(item => item.id === id);
    const [moved, passed] = [collection.items[at], collection.items[at + step]];
    return moved && passed
      ? { ...collection, items: collection.items.with(at, passed).with(at + step, moved) }
      : collection;
  });

export function renameFavorite(list: Favorites, id: string, typed: string): Favorites {
  const name = typed.trim();
  return name ? changeFavorite(list, id, favorite => ({ ...favorite, name })) : list;
}

export const describeFavorite = (list: Favorites, id: string, typed: string): Favorites =>
  changeFavorite(list, id, favorite => compact({ ...favorite, description: typed.trim() || undefined }));

export const addCollection = (list: Favorites, id: string, name: string): Favorites => [
  ...list,
  { id, name, items: [] },
];

export function renameCollection(list: Favorites, id: string, typed: string): Favorites {
  const name = typed.trim();
  return name ? list.map(collection => (collection.id === id ? { ...collection, name } : collection)) : list;
}

/** What is in it goes to the main one, which stays. */
export function removeCollection(list: Favorites, id: string): Favorites {
  const removed = list.find(collection => collection.id === id);
  if (!removed || id === MAIN_COLLECTION) return list;
  const others = list.filter(collection => collection !== removed);
  return changeItems(others, MAIN_COLLECTION, items => [...items, ...removed.items]);
}
