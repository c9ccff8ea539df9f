import './ClipArtPanel.css';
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
import { Button } from '../kit/controls/Button';
import { Select, Trouble } from '../kit/controls/fields';
import { askConfirm, askText } from '../kit/dialogs/prompts';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { ContextMenu } from '../kit/menus/Menu';
import { MenuButton } from '../kit/menus/MenuButton';
import { PanelTitle } from '../kit/PanelTitle';
import { ClipArtTiles, focusTile, keyOf } from './ClipArtTiles';
import { forgetOthers } from './drawClipArt';
import { categoryLabel, nameOf, PROVIDED } from './names';
import { shownName, systemImages } from './systemImages';

interface ClipArtPanelProps {
  api: Platform['clipArt'];
  /** There is no page to place them on. */
  disabled: boolean;
  onInsert(name: string, bytes: Uint8Array): void;
  /** Absent where no rectangle can be traced for them. */
  onTrace?(name: string, bytes: Uint8Array): void;
  /** Asks for files. They are added one after the other. */
  pickImages(app: ActionWindow): AsyncIterable<NewFile>;
  /** Within another panel, which has a title. */
  bare?: boolean;
}

/** The user's little library of pictures. */
export function ClipArtPanel({ api, disabled, onInsert, onTrace, pickImages, bare = false }: ClipArtPanelProps) {
  const app = useAppWindow();
  const [library, setLibrary] = useState<ClipArt | null>(null);
  const [chosen, setChosen] = useState('');
  const [query, setQuery] = useState('');
  const [inHand, setInHand] = useState('');
  const [menu, setMenu] = useState<{ x: number; y: number; item: ClipArtItem } | null>(null);
  const { trouble, attempt } = useAttempt();

  const categories = library?.categories ?? [];
  const category = categories.includes(chosen) ? chosen : (categories[0] ?? '');
  const sought = plain(query.trim());
  const shown = library?.items.filter(item =>
    sought ? plain(shownName(item)).includes(sought) : item.category === category,
  );

  const addProvided = async () => api.add(PROVIDED, await systemImages(), true);

  async function refresh() {
    let listed = await api.list();
    if (!listed.categories.length) {
      await addProvided();
      listed = await api.list();
    }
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

  const open = useEffectEvent(() => void attempt(refresh));
  useEffect(() => open(), []);

  const place = (how: typeof onInsert, item: ClipArtItem) =>
    attempt(async () => {
      const bytes = await api.read(item.category, item.name).catch(async error => {
        // Another window may have deleted it.
        await refresh();
        throw error;
      });
      how(shownName(item), bytes);
    });

  async function rename(item: ClipArtItem) {
    const title = t('Renommer l’image');
    const value = nameOf(shownName(item));
    const typed = await askText({ title, label: t('Nouveau nom de l’image'), value });
    if (!typed?.trim() || typed === value) return;
    await change(async () => {
      const name = await api.rename(item.category, item.name, typed);
      setInHand(keyOf({ ...item, name }));
    });
    focusTile();
  }

  async function remove(item: ClipArtItem) {
    const message = t('Supprimer « {name} » de la bibliothèque ?', { name: nameOf(shownName(item)) });
    if (!(await askConfirm({ title: t('Supprimer l’image'), message, confirm: t('Supprimer') }))) return;
    const at = shown?.indexOf(item) ?? 0;
    const next = shown?.[at + 1] ?? shown?.[at - 1];
    await change(() => api.remove(item.category, item.name));
    flushSync(() => setInHand(next ? keyOf(next) : ''));
    focusTile();
  }

  /** One that was made or renamed comes into view, even if it was given another name than was typed. */
  const changeCategory = (typed: string, action: () => Promise<void>) =>
    attempt(async () => {
      await action();
      const made = (await refresh()).categories.find(name => !categories.includes(name));
      setChosen(made ?? typed);
      setQuery('');
    });

  async function createCategory() {
    const name = (await askText({ title: t('Nouvelle catégorie'), label: t('Nom de la nouvelle catégorie') }))?.trim();
    if (name) await changeCategory(name, () => api.category('create', name));
  }

  async function renameCategory() {
    const value = categoryLabel(category);
    const title = t('Renommer la catégorie');
    const name = (await askText({ title, label: t('Nouveau nom de la catégorie'), value }))?.trim();
    if (name && name !== value) await changeCategory(name, () => api.category('rename', category, name));
  }

  async function removeCategory() {
    const name = categoryLabel(category);
    const message = t('Supprimer la catégorie « {name} » et ses images ?', { name });
    if (!(await askConfirm({ title: t('Supprimer la catégorie'), message, confirm: t('Supprimer') }))) return;
    await change(async () => {
      await api.category('delete', category);
      if ((await api.list()).categories.includes(category))
        setStatus(app, t('« {name} » reste : ce dossier contient aussi d’autres fichiers que des images.', { name }));
    });
  }

  const addImages = () =>
    app.run(t('ajout d’images'), async app => {
      try {
        for await (const image of pickImages(app)) await api.add(category, [image], false);
      } finally {
        await refresh();
      }
    });

  return (
    <div className="clip-art-panel">
      {!bare && <PanelTitle>{t('ClipArt')}</PanelTitle>}
      <search>
        <Select
          aria-label={t('Catégorie')}
          title={categoryLabel(category)}
          value={category}
          options={categories.map(value => ({ value, label: categoryLabel(value) }))}
          onChange={value => {
            setChosen(value);
            setQuery('');
          }}
        />
        <input
          type="search"
          aria-label={t('Rechercher une image…')}
          title={t('Rechercher une image…')}
          placeholder={t('Rechercher')}
          value={query}
          onChange={({ target }) => setQuery(target.value)}
        />
      </search>
      <Trouble>{trouble}</Trouble>
      {shown?.length ? (
        <ClipArtTiles
          items={shown}
          inHand={inHand}
          api={api}
          disabled={disabled}
          traces={!!onTrace}
          onFocus={setInHand}
          onInsert={item => place(onInsert, item)}
          onTrace={item => place(onTrace ?? onInsert, item)}
          onMenu={(item, at) => setMenu({ ...at, item })}
        />
      ) : (
        <p className="hint">
          {!shown
            ? t('Chargement…')
            : sought
              ? t('Aucune image de ce nom.')
              : t('Catégorie vide : « Ajouter des images… ».')}
        </p>
      )}
      <footer>
        <Button disabled={!category} onClick={addImages}>
          {t('Ajouter des images…')}
        </Button>
        <MenuButton
          above
          label={t('Catégorie')}
          items={[
            { label: t('Nouvelle catégorie…'), onClick: createCategory },
            { label: t('Renommer la catégorie…'), disabled: !category, onClick: renameCategory },
            { label: t('Supprimer la catégorie'), disabled: !category, onClick: removeCategory },
            null,
            {
              label: t('Restaurer les images fournies'),
              title: t('Remettre les images fournies avec le logiciel (catégorie « Images fournies »)'),
              onClick: () => change(addProvided),
            },
          ]}
        />
      </footer>
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          onClose={() => setMenu(null)}
          items={[
            { label: t('Insérer sur la page'), disabled, onClick: () => place(onInsert, menu.item) },
            onTrace && {
              label: t('Tracer sur la page…'),
              title: t('Tracer ensuite un rectangle sur la page : l’image s’y ajuste (un clic : taille par défaut)'),
              disabled,
              onClick: () => place(onTrace, menu.item),
            },
            null,
            { label: t('Renommer…'), onClick: () => rename(menu.item) },
            { label: t('Supprimer'), onClick: () => remove(menu.item) },
          ]}
        />
      )}
    </div>
  );
}
