import { completeCollections, type Favorites, readCollection } from '../../../core/favorites/favorites';
import { defineSlice } from '../../window/slices';
import { shelf } from '../storage/shelf';

const FAVORITES_KEY = 'ostrel.favoris';

const stored = shelf(FAVORITES_KEY, readCollection, completeCollections);
export const { load: loadFavorites, useEntries: useFavorites } = stored;

/** Answers whether there was something to change. Fails with a sentence when it can't be kept. */
export function changeFavorites(change: (list: Favorites) => Favorites) {
  let hasChanged = false;
  stored.change(before => {
    const after = change(before);
    hasChanged = after !== before;
    return after;
  });
  return hasChanged;
}

export const favoritesDialog = defineSlice({ isOpen: false });
