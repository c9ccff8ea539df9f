/*
 * Draws the dialog while the favoritesDialog slice says it is open; closing sets isOpen back to
 * false there.
 */
import { favoritesDialog } from '../../state/files/favorites';
import { useAppWindow, useSlice } from '../../window/hooks';
import { FavoritesDialog } from './FavoritesDialog';

export default function FavoritesHost() {
  const app = useAppWindow();
  const { isOpen } = useSlice(favoritesDialog);
  return isOpen && <FavoritesDialog onClose={() => app.set(favoritesDialog, { isOpen: false })} />;
}
