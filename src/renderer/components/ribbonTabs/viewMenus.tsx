import { Fragment } from 'react';
import { t } from '../../i18n';
import { MenuHeading } from '../kit/menus/Menu';
import { MenuItem } from '../ribbon/RibbonMenu';
import { CommandItem, Menu, useInputs } from './controls';

export const layoutMenu = (
  <Menu
    always
    icon="twoPages"
    label={t('Disposition')}
    title={t('Une page ou deux pages, à la fois ou en défilement continu ; page de garde seule')}
  >
    <CommandItem command="layoutSingle" />
    <CommandItem command="layoutContinuous" />
    <CommandItem command="layoutTwo" />
    <CommandItem command="layoutTwoContinuous" />
    <MenuHeading>{t('Deux pages')}</MenuHeading>
    <CommandItem command="coverPage" />
    <MenuHeading>{t('Document')}</MenuHeading>
    <CommandItem command="saveInitialView">{t('Enregistrer cette vue comme vue initiale')}</CommandItem>
  </Menu>
);

export const splitMenu = (
  <Menu
    always
    icon="splitView"
    label={t('Fractionner la vue')}
    title={t('Deux ou quatre vues du même document, chacune avec son défilement')}
  >
    <CommandItem command="splitNone" />
    <CommandItem command="splitH" />
    <CommandItem command="splitV" />
    <CommandItem command="splitQuad" />
  </Menu>
);

function FavoriteItems() {
  const { favorites, canFavorite, addFavorite, openFavorite, manageFavorites } = useInputs();
  const collections = favorites?.() ?? [];
  return (
    <>
      {collections.map(({ id, name }) => (
        <MenuItem
          key={id}
          icon="favorites"
          title={t('Ajouter le document affiché (à la page affichée)')}
          disabled={!canFavorite}
          onClick={() => addFavorite?.(id)}
        >
          {collections.length === 1 ? t('Ajouter aux favoris') : t('Ajouter à « {name} »', { name })}
        </MenuItem>
      ))}
      <MenuItem onClick={manageFavorites}>{t('Gérer les favoris…')}</MenuItem>
      {collections.map(({ id, name, items }) => (
        <Fragment key={id}>
          <MenuHeading>{name}</MenuHeading>
          {items.length === 0 && <p className="hint">{t('Aucun document')}</p>}
          {items.map(item => (
            <MenuItem
              key={item.id}
              icon={item.url ? 'fromWeb' : 'pdfFile'}
              title={item.url ?? item.path + (item.page ? t(', page {page}', { page: item.page }) : '')}
              onClick={() => openFavorite?.(item)}
            >
              {item.name}
            </MenuItem>
          ))}
        </Fragment>
      ))}
    </>
  );
}

export const favoritesMenu = (
  <Menu
    always
    icon="favorites"
    label={t('Favoris')}
    title={t('Documents favoris : les rouvrir d’un clic, ajouter le document affiché, gérer les collections')}
  >
    <FavoriteItems />
  </Menu>
);
