// The documents and web addresses that the user wants at hand, in collections that he names.
import { compact } from '../../shared/compact';
import { fileName, withoutPdf } from '../../shared/fileName';
import { normalizeUrl } from '../document/addresses';
import { t } from '../i18n';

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
