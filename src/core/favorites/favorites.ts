// The documents and web addresses that the user wants at hand, in collections that he names.
import { compact } from '../../shared/compact';
import { fileName, withoutPdf } from '../../shared/fileName';
import { samePath } from '../../shared/recentFolders';
import { t } from '../i18n';
import { normalizeUrl } from '../links/addresses';

export interface Favorite {
  id: string;
  name: string;
  /** Absolute; empty for a web address. */
  path: string;
  /** At which the document opens, from 2: the first one is not kept. */
  page?: number;
  url?: string;
  description?: string;
}

export interface FavoriteCollection {
  id: string;
  name: string;
  items: readonly Favorite[];
}

export type Favorites = readonly FavoriteCollection[];

/** The id of the one that is always there. */
export const MAIN_COLLECTION = 'favoris';

const emptyFavorites = (): FavoriteCollection[] => [{ id: MAIN_COLLECTION, name: t('Favoris'), items: [] }];

let made = 0;
export const newFavoriteId = () => `f${Date.now().toString(36)}${++made}`;

/** The full address for what was typed; null when it is none of the web. */
export function webAddress(typed: string) {
  const address = normalizeUrl(typed);
  return address && /^https?:/i.test(address) ? address : null;
}

export function webFavoriteName(address: string) {
  if (!URL.canParse(address)) return address;
  const { hostname, pathname } = new URL(address);
  return (hostname + pathname).replace(/\/+$/, '') || address;
}

export function favoriteName(path: string, page = 1) {
  const file = withoutPdf(fileName(path)) || t('Document');
  return page > 1 ? t('{file} (page {page})', { file, page }) : file;
}

// Reading what is stored.

const isText = (value: unknown): value is string => typeof value === 'string';

function readFavorite(stored: unknown): Favorite | undefined {
  const { id, name, path, page, url, description } = Object(stored);
  if (!isText(id) || !isText(name)) return undefined;
  const kept = { id, name, description: isText(description) && description.trim() ? description : undefined };
  if (isText(url) && webAddress(url)) return compact({ ...kept, path: '', url });
  const startPage = Number.isFinite(page) && page >= 2 ? Math.floor(page) : undefined;
  return isText(path) && path ? compact({ ...kept, path, page: startPage }) : undefined;
}

export function readCollection(stored: unknown): FavoriteCollection | undefined {
  const { id, name, items } = Object(stored);
  if (!isText(id) || !isText(name) || !Array.isArray(items)) return undefined;
  return { id, name, items: items.flatMap(item => readFavorite(item) ?? []) };
}

/** Of those with one id the first counts, and the main one is never missing. */
export function completeCollections(read: Favorites): FavoriteCollection[] {
  const collections = read.filter(({ id }, index) => read.findIndex(other => other.id === id) === index);
  return collections.some(({ id }) => id === MAIN_COLLECTION) ? collections : [...emptyFavorites(), ...collections];
}

// Changes. Each gives a new list, or the same one where there is nothing to change.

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
