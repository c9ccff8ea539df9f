import { t } from '../../i18n';
import type { EditUi } from '../../state/editUi';
import type { MenuEntry } from '../kit/menus/Menu';

type Menu = (MenuEntry | null | undefined)[];

export const zoneMenu = (
  { applyRedaction, removeRedaction }: EditUi,
  pageId: string,
  index: number,
  disabled: boolean,
): Menu => [
  ...(applyRedaction
    ? [
        { label: t('Appliquer cette zone'), disabled, onClick: () => applyRedaction(pageId, index) },
        { label: t('Appliquer toutes les zones'), disabled, onClick: () => applyRedaction(pageId, null) },
        null,
      ]
    : []),
  removeRedaction && { label: t('Retirer cette zone'), disabled, onClick: () => removeRedaction(pageId, index) },
];

export const markMenu = (
  { applyForeignRedaction: apply }: EditUi,
  pageId: string,
  index: number,
  disabled: boolean,
): Menu =>
  apply
    ? [
        { label: t('Appliquer cette marque'), disabled, onClick: () => apply(pageId, index) },
        { label: t('Appliquer toutes les marques'), disabled, onClick: () => apply(pageId, null) },
      ]
    : [];
