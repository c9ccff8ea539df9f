import { createElement } from 'react';
import type { Favorite } from '../../../core/favorites/favorites';
import { favoritesDialog, loadFavorites } from '../../state/files/favorites';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';

const FavoritesHost = lateDialog(() => import('./FavoritesHost'));

const opening = () => import('./openFavorite');

export const favoritesFeature: Feature = {
  dialogs: { favorites: () => useSlice(favoritesDialog).isOpen && createElement(FavoritesHost) },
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
