import { lazy } from 'react';
import type { Favorite } from '../../../core/favorites/favorites';
import { favoritesDialog, loadFavorites } from '../../state/files/favorites';
import type { Feature } from '../../window/feature';
import { derive } from '../../window/slices';
import { addShownDocument, openFavorite } from './openFavorite';

export const favoritesFeature: Feature = {
  dialogs: { favorites: lazy(() => import('./FavoritesHost')) },
  ribbon: derive(
    app => [app],
    app => ({
      favorites: loadFavorites,
      addFavorite: (collectionId: string) => addShownDocument(app, collectionId),
      openFavorite: (favorite: Favorite) => void openFavorite(app, favorite),
      manageFavorites: () => app.set(favoritesDialog, { isOpen: true }),
    }),
  ),
};
