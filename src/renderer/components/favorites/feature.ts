import { lazy } from 'react';
import type { Favorite } from '../../../core/favorites/favorites';
import { favoritesDialog, loadFavorites } from '../../state/files/favorites';
import type { Feature } from '../../window/feature';
import { derive } from '../../window/slices';

const opening = () => import('./openFavorite');

export const favoritesFeature: Feature = {
  dialogs: { favorites: lazy(() => import('./FavoritesHost')) },
  ribbon: derive(
    app => [app],
    app => ({
      favorites: loadFavorites,
      addFavorite: async (collectionId: string) => (await opening()).addShownDocument(app, collectionId),
      openFavorite: async (favorite: Favorite) => (await opening()).openFavorite(app, favorite),
      manageFavorites: () => app.set(favoritesDialog, { isOpen: true }),
    }),
  ),
};
