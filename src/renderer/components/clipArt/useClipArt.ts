/*
 * Holds the state of the clip art panel and gives it the actions that change the library. What is
 * shown is worked out at each render from the listing, the chosen category and the search. A
 * change goes to the disk through `api`, and `refresh` then reads the whole listing again, so the
 * state is not patched item by item. Questions to the user come before the change, and the focus
 * moves after it.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ClipArt, ClipArtItem } from '../../../bridge/clipArt';
import type { NewFile } from '../../../bridge/files';
import { plain } from '../../../shared/withoutAccents';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { setStatus } from '../../state/frame/status';
import type { ActionWindow } from '../../window/appWindow';
import { useAppWindow } from '../../window/hooks';
import { askConfirm, askText } from '../kit/dialogs/prompts';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { focusTile, keyOf } from './ClipArtTiles';
import { forgetOthers } from './drawClipArt';
import { categoryLabel, nameOf, PROVIDED } from './names';
import { shownName, systemImages } from './systemImages';

export type PlaceImage = (name: string, bytes: Uint8Array) => void;

/** The library on the disk, what of it is shown, and what the user changes in it. */
export function useClipArt(api: Platform['clipArt']) {
  const app = useAppWindow();
  const [library, setLibrary] = useState<ClipArt | null>(null);
  const [chosen, setChosen] = useState('');
  const [query, setQuery] = useState('');
  /** The key of the picture at which Tab stops. */
  const [inHand, setInHand] = useState('');
  const { trouble, attempt } = useAttempt();

  const categories = library?.categories ?? [];
  // The chosen category may be gone, or none may have been chosen yet: then the first one counts.
  const category = categories.includes(chosen) ? chosen : (categories[0] ?? '');
  // A search runs through all categories, by the names the user sees; without one, the current
  // category is shown. Both sides go through `plain`, so they compare alike. Spaces alone are no
  // search.
  const sought = plain(query.trim());
  const shown = library?.items.filter(item =>
    sought ? plain(shownName(item)).includes(sought) : item.category === category,
  );

  const addProvided = async () => api.add(PROVIDED, await systemImages(), true);

  async function refresh() {
    let listed = await api.list();
    // A library without any category gets the provided pictures and is read again. This also holds
    // later on: once the last category has been deleted, the next refresh brings them back.
    if (!listed.categories.length) {
      await addProvided();
      listed = await api.list();
    }
    // Rendered before this returns, because callers move the focus to a tile right after and need
    // the new tiles in place.
    flushSync(() => setLibrary(listed));
    // A browser that keeps nothing has nothing to forget.
    void forgetOthers(listed.items).catch(() => {});
    return listed;
  }
  const change = (action: () => Promise<unknown>) =>
    attempt(async () => {
      // Also after a failure: half of it may be done.
      await action().finally(refresh);
    });

  // The library is read once, on mount. As an effect event, `open` needn't be a dependency,
  // although `refresh` is a new function at each render.
  const open = useEffectEvent(() => void attempt(refresh));
  useEffect(() => open(), []);

  /** One that was made or renamed comes into view, even if it was given another name than was typed. */
  const changeCategory = (typed: string, action: () => Promise<void>) =>
    attempt(async () => {
      await action();
      // `categories` is still the list of the render this was called from, so a name it lacks is
      // the one just made. When nothing is new, as when the typed category was there before, the
      // typed name is chosen.
      const made = (await refresh()).categories.find(name => !categories.includes(name));
      setChosen(made ?? typed);
      setQuery('');
    });

  return {
    categories,
    category,
    query,
    isSearch: !!sought,
    /** Undefined until the library has been read. */
    shown,
    inHand,
    trouble,
    setQuery,
    setInHand,

    choose(category: string) {
      setChosen(category);
      setQuery('');
    },

    place: (how: PlaceImage, item: ClipArtItem) =>
      attempt(async () => {
        const bytes = await api.read(item.category, item.name).catch(async error => {
          // Another window may have deleted it.
          await refresh();
          // The listing is up to date by now, but the action has still failed, so `attempt` gets
          // the error.
          throw error;
        });
        how(shownName(item), bytes);
      }),

    /** `pick` asks for files. They are added one after the other. */
    addImages: (pick: (app: ActionWindow) => AsyncIterable<NewFile>) =>
      app.run(t('ajout d’images'), async app => {
        try {
          // Each picture is stored before the next is asked for. `category` is that of the render
          // this was called from, even if the user chooses another one meanwhile.
          for await (const image of pick(app)) await api.add(category, [image], false);
        } finally {
          // Also after an error or a stop: the pictures before it are in the library already.
          await refresh();
        }
      }),

    restoreProvided: () => change(addProvided),

    async rename(item: ClipArtItem) {
      const title = t('Renommer l’image');
      const value = nameOf(shownName(item));
      const typed = await askText({ title, label: t('Nouveau nom de l’image'), value });
      // Cancelled, blank or unchanged: the disk isn't touched.
      if (!typed?.trim() || typed === value) return;
      await change(async () => {
        const name = await api.rename(item.category, item.name, typed);
        // The key is built from the name that `api.rename` gave back, which may differ from the
        // typed one. It is set before `change` refreshes, and `focusTile` comes after both.
        setInHand(keyOf({ ...item, name }));
      });
      focusTile();
    },

    async remove(item: ClipArtItem) {
      const message = t('Supprimer « {name} » de la bibliothèque ?', { name: nameOf(shownName(item)) });
      if (!(await askConfirm({ title: t('Supprimer l’image'), message, confirm: t('Supprimer') }))) return;
      // The neighbour is looked up while `shown` still has the item: the next one, or the one
      // before if the last goes. Of A, B and C, removing B leads to C, and removing C to B.
      const at = shown?.indexOf(item) ?? 0;
      const next = shown?.[at + 1] ?? shown?.[at - 1];
      await change(() => api.remove(item.category, item.name));
      // Rendered at once, so that `focusTile` finds the tile stop already moved.
      flushSync(() => setInHand(next ? keyOf(next) : ''));
      focusTile();
    },

    async createCategory() {
      const title = t('Nouvelle catégorie');
      const name = (await askText({ title, label: t('Nom de la nouvelle catégorie') }))?.trim();
      if (name) await changeCategory(name, () => api.category('create', name));
    },

    async renameCategory() {
      const value = categoryLabel(category);
      const title = t('Renommer la catégorie');
      const name = (await askText({ title, label: t('Nouveau nom de la catégorie'), value }))?.trim();
      // The comparison is with the label the user saw, while `api` gets the folder's real name:
      // the two can differ for the provided pictures, whose label is translated.
      if (name && name !== value) await changeCategory(name, () => api.category('rename', category, name));
    },

    async removeCategory() {
      const name = categoryLabel(category);
      const message = t('Supprimer la catégorie « {name} » et ses images ?', { name });
      if (!(await askConfirm({ title: t('Supprimer la catégorie'), message, confirm: t('Supprimer') }))) return;
      await change(async () => {
        await api.category('delete', category);
        // A fresh listing tells whether the folder went; `library` still holds the state before
        // the deletion.
        if ((await api.list()).categories.includes(category))
          setStatus(app, t('« {name} » reste : ce dossier contient aussi d’autres fichiers que des images.', { name }));
      });
    },
  };
}
