import { t } from '../../i18n';
import { isRailTool, RAIL_ITEMS, type RailId } from '../../panels';
import {
  DEFAULT_RAIL,
  ownRailPrefs,
  type RailPrefs,
  railLocation,
  saveOwnRailPrefs,
  saveRailPrefs,
  useRailPrefs,
} from '../../state/frame/rail';
import { useSlice } from '../../window/hooks';
import { ContextMenu } from '../kit/menus/Menu';

export const RAIL_IDS = Object.keys(RAIL_ITEMS) as readonly RailId[];

const toggled = (ids: readonly RailId[], id: RailId) =>
  ids.includes(id) ? ids.filter(other => other !== id) : [...ids, id];

/** Which icons the rail shows, and on which side the panel of `id` opens. */
export function RailMenu({ id, ...menu }: { x: number; y: number; id?: RailId; onClose(): void }) {
  const location = useSlice(railLocation);
  const prefs = useRailPrefs(location);
  const isOwn = !!ownRailPrefs(location);
  const save = (change: Partial<RailPrefs>) =>
    location && isOwn ? saveOwnRailPrefs(location, { ...prefs, ...change }) : saveRailPrefs({ ...prefs, ...change });

  const side = id &&
    id !== 'pages' &&
    !isRailTool(id) && {
      label: prefs.right.includes(id) ? t('Afficher ce volet à gauche') : t('Afficher ce volet à droite du document'),
      onClick: () => save({ right: toggled(prefs.right, id) }),
    };
  const own = {
    label: t('Barre propre à ce document'),
    title: location
      ? t(
          'Ce document garde ses propres icônes et volets à droite, retrouvés à sa réouverture ; décoché : réglage commun à tous les documents',
        )
      : t('Enregistrez d’abord le document : sa barre est gardée avec son emplacement'),
    checked: isOwn,
    disabled: !location,
    stays: true,
    onClick: () => location && saveOwnRailPrefs(location, isOwn ? null : prefs),
  };
  const icons = RAIL_IDS.map(item => ({
    label: RAIL_ITEMS[item].label,
    checked: !prefs.hidden.includes(item),
    stays: true,
    onClick: () => save({ hidden: toggled(prefs.hidden, item) }),
  }));
  const reset = { label: t('Rétablir la barre d’origine'), onClick: () => save(DEFAULT_RAIL) };

  return (
    <ContextMenu {...menu} items={[side, side && null, own, null, t('Icônes affichées'), ...icons, null, reset]} />
  );
}
