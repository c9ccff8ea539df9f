import './ClipArtPanel.css';
import { useState } from 'react';
import type { ClipArtItem } from '../../../bridge/clipArt';
import type { NewFile } from '../../../bridge/files';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import type { ActionWindow } from '../../window/appWindow';
import { Button } from '../kit/controls/Button';
import { Select, Trouble } from '../kit/controls/fields';
import { ContextMenu } from '../kit/menus/Menu';
import { MenuButton } from '../kit/menus/MenuButton';
import { PanelTitle } from '../kit/PanelTitle';
import { ClipArtTiles } from './ClipArtTiles';
import { categoryLabel } from './names';
import { type PlaceImage, useClipArt } from './useClipArt';

interface ClipArtPanelProps {
  api: Platform['clipArt'];
  /** There is no page to place pictures on. */
  disabled: boolean;
  onInsert: PlaceImage;
  /** Absent where no rectangle can be traced for them. */
  onTrace?: PlaceImage;
  /** Asks for files. They are added one after the other. */
  pickImages(app: ActionWindow): AsyncIterable<NewFile>;
  /** Within another panel, which has a title. */
  bare?: boolean;
}

/** The user's little library of pictures. */
export function ClipArtPanel({ api, disabled, onInsert, onTrace, pickImages, bare = false }: ClipArtPanelProps) {
  const clipArt = useClipArt(api);
  const { categories, category, query, shown, place } = clipArt;
  const [menu, setMenu] = useState<{ x: number; y: number; item: ClipArtItem } | null>(null);

  return (
    <div className="clip-art-panel">
      {!bare && <PanelTitle>{t('ClipArt')}</PanelTitle>}
      <search>
        <Select
          aria-label={t('Catégorie')}
          title={categoryLabel(category)}
          value={category}
          options={categories.map(value => ({ value, label: categoryLabel(value) }))}
          onChange={clipArt.choose}
        />
        <input
          type="search"
          aria-label={t('Rechercher une image…')}
          title={t('Rechercher une image…')}
          placeholder={t('Rechercher')}
          value={query}
          onChange={({ target }) => clipArt.setQuery(target.value)}
        />
      </search>
      <Trouble>{clipArt.trouble}</Trouble>
      {shown?.length ? (
        <ClipArtTiles
          items={shown}
          inHand={clipArt.inHand}
          api={api}
          disabled={disabled}
          traces={!!onTrace}
          onFocus={clipArt.setInHand}
          onInsert={item => place(onInsert, item)}
          onTrace={item => place(onTrace ?? onInsert, item)}
          onMenu={(item, at) => setMenu({ ...at, item })}
        />
      ) : (
        <p className="hint">
          {!shown
            ? t('Chargement…')
            : clipArt.isSearch
              ? t('Aucune image de ce nom.')
              : t('Catégorie vide : « Ajouter des images… ».')}
        </p>
      )}
      <footer>
        <Button disabled={!category} onClick={() => clipArt.addImages(pickImages)}>
          {t('Ajouter des images…')}
        </Button>
        <MenuButton
          above
          label={t('Catégorie')}
          items={[
            { label: t('Nouvelle catégorie…'), onClick: clipArt.createCategory },
            { label: t('Renommer la catégorie…'), disabled: !category, onClick: clipArt.renameCategory },
            { label: t('Supprimer la catégorie'), disabled: !category, onClick: clipArt.removeCategory },
            null,
            {
              label: t('Restaurer les images fournies'),
              title: t('Remettre les images fournies avec le logiciel (catégorie « Images fournies »)'),
              onClick: clipArt.restoreProvided,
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
            { label: t('Renommer…'), onClick: () => clipArt.rename(menu.item) },
            { label: t('Supprimer'), onClick: () => clipArt.remove(menu.item) },
          ]}
        />
      )}
    </div>
  );
}
