import { addFavorite } from '../../../core/favorites/changes';
import { type Favorite, favoriteName } from '../../../core/favorites/favorites';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { documentState } from '../../state/document/document';
import { changeFavorites, loadFavorites } from '../../state/files/favorites';
import { setNotice, setStatus, status } from '../../state/frame/status';
import { viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { openUrl } from '../actions/openUrl';
import { takesSaved } from '../files/incoming/takesSaved';
import { openDocuments, openPaths, tellNotOpened } from '../files/opening/openDocuments';
import { mailOutcome, openMessage } from '../files/sending/openMessage';

/** Adds the document at the page in view. */
export function addShownDocument(app: AppWindow, collectionId: string) {
  const path = app.get(documentState).file?.location;
  if (!path) return setStatus(app, t('Enregistrez d’abord le document : un favori retient son fichier.'));
  const page = app.get(viewPosition).current + 1;
  const favorite = { name: favoriteName(path, page), path, ...(page > 1 && { page }) };
  const { name } = loadFavorites().find(({ id }) => id === collectionId) ?? { name: t('Favoris') };
  try {
    const isNew = changeFavorites(list => addFavorite(list, collectionId, favorite));
    if (!isNew) setStatus(app, t('Déjà dans « {name} ».', { name }));
    else if (page > 1) setStatus(app, t('Ajouté à « {name} » (page {page}).', { name, page }));
    else setStatus(app, t('Ajouté à « {name} ».', { name }));
  } catch (error) {
    setNotice(app, describeLoadError(error));
  }
}

/** After this the user is told that a disk or a server has not answered yet. */
const PATIENCE_MS = 2000;

/**
 * The user is told then. A file that is locked, or on a server that does not answer, has not gone: its favourite is worth
 * keeping.
 */
async function isGone(app: AppWindow, { name, path }: Favorite) {
  const delay = t('« {name} » : le disque ou le serveur ne répond pas encore…', { name });
  setStatus(app, '');
  const timer = setTimeout(() => setNotice(app, delay), PATIENCE_MS);
  const [gone = false] = await app.platform.missingFiles([path]).catch(() => []);
  clearTimeout(timer);
  if (app.get(status).message === delay) setStatus(app, '');
  if (gone) setNotice(app, t('Fichier introuvable : {path} (Gérer les favoris pour le retirer).', { path }));
  return gone;
}

export async function openFavorite(app: AppWindow, favorite: Favorite) {
  const { path, page, url } = favorite;
  if (url) return openUrl(app, url);
  if (await isGone(app, favorite)) return;
  if (!page) return openPaths(app, [path]);
  const file = await app.platform.readFile(path).catch(error => tellNotOpened(app, error));
  if (file) await openDocuments(app, [[{ ...file, startPage: page }]]);
}

/** Mails the file of a favourite, as it is on the disk. */
export async function mailFavorite(app: AppWindow, favorite: Favorite) {
  if ((await isGone(app, favorite)) || !(await takesSaved(app, [{ location: favorite.path }]))) return;
  await openMessage(app, {
    async send(mail) {
      const { name, bytes } = await app.platform.readFile(favorite.path);
      return mail.send(name, bytes, {});
    },
    says: mailOutcome,
    isOther: favorite.path !== app.get(documentState).file?.location,
  });
}
