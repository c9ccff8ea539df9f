/*
 * Adds entries to one collection, either PDFs picked on the disk or a typed web address. Both ways
 * hand change a function of the list, so they build on the list as it is then and not on the one
 * last drawn. A refused address is reported through onTrouble and its text stays in the field to
 * be corrected.
 */
import { useState } from 'react';
import { addFavorite } from '../../../core/favorites/changes';
import { favoriteName, webAddress, webFavoriteName } from '../../../core/favorites/favorites';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Row } from '../kit/controls/fields';
import { onEnter } from '../kit/keys/onEnter';
import type { ChangeFavorites } from './FavoritesDialog';

interface AddFavoritesProps {
  collectionId: string;
  change: ChangeFavorites;
  onTrouble(sentence: string): void;
}

export function AddFavorites({ collectionId, change, onTrouble }: AddFavoritesProps) {
  const { platform } = useAppWindow();
  const [typed, setTyped] = useState('');

  async function addFiles() {
    const files = await platform.batch.pickFiles(t('Ajouter aux favoris'), [
      { name: t('Documents PDF'), extensions: ['pdf'] },
    ]);
    // Nothing was picked, so the list is left alone.
    if (!files.length) return;
    // Each addFavorite gets the list the one before returned, so three picked files make one
    // change, not three.
    change(before =>
      files.reduce(
        (list, { location }) => addFavorite(list, collectionId, { name: favoriteName(location), path: location }),
        before,
      ),
    );
  }
  function addAddress() {
    // Enter gets here even while the button is disabled, so blank text is tested again.
    if (!typed.trim()) return;
    const url = webAddress(typed);
    if (!url) return onTrouble(t('Adresse web non valable : elle commence par http:// ou https:// (ou www.).'));
    // The url is what FavoriteList and FavoriteFacts test to tell a web favorite from a file.
    change(list => addFavorite(list, collectionId, { name: webFavoriteName(url), path: '', url }));
    setTyped('');
  }

  return (
    <Row>
      <Button title={t('Ajouter un autre PDF à cette collection')} onClick={addFiles}>
        {t('Ajouter un fichier…')}
      </Button>
      <input
        className="spacer"
        type="text"
        inputMode="url"
        aria-label={t('Adresse web à ajouter')}
        placeholder="https://www.exemple.fr/marches"
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={onEnter(addAddress)}
      />
      <Button disabled={!typed.trim()} onClick={addAddress}>
        {t('Ajouter l’adresse')}
      </Button>
    </Row>
  );
}
