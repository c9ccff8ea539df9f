// The right click on a stamp of the panel, after « Insérer ». What an entry does may fail with a sentence.
import type { CustomStamp } from '../../../core/comments/customStamp';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import {
  createGroup,
  deleteStamp,
  fileStamp,
  hideStandardStamp,
  renameStamp,
  restoreStandardStamps,
  setGroupIcon,
} from './stampActions';

/**
 * One line of the menu. The result of onClick is typed unknown, so an action may return a promise
 * or nothing.
 */
interface Entry {
  label: string;
  checked?: boolean;
  onClick(): unknown;
}

/**
 * Some entries depend on whether the stamp has a group. A null sets blocks of entries apart, so
 * whoever reads the list must expect it.
 */
export function ownStampMenu(
  app: AppWindow,
  stamp: CustomStamp,
  stamps: readonly CustomStamp[],
  groups: readonly string[],
): (Entry | null)[] {
  const { id, group } = stamp;
  // Gives a list of one or none, to be spread into the menu: a stamp without a group gets neither
  // entry.
  const ofItsGroup = (entry: Entry) => (group ? [entry] : []);
  return [
    { label: t('Renommer…'), onClick: () => renameStamp(stamp) },
    null,
    ...groups.map(g => ({
      label: t('Classer dans « {g} »', { g }),
      checked: g === group,
      onClick: () => fileStamp(stamp, g),
    })),
    ...ofItsGroup({ label: t('Retirer du groupe'), onClick: () => fileStamp(stamp) }),
    { label: t('Nouveau groupe…'), onClick: () => createGroup(stamps, stamp) },
    ...ofItsGroup({
      label: t('Icône du groupe « {g} »', { g: group ?? '' }),
      // The entry is built before ofItsGroup drops it, so group may still be undefined here.
      onClick: () => group && setGroupIcon(group, id),
    }),
    null,
    { label: t('Supprimer…'), onClick: () => deleteStamp(app, stamp) },
  ];
}

/**
 * With hidden at 0 there is nothing to restore, and the second entry is left out.
 */
export const standardStampMenu = (stamp: CustomStamp, hidden: number): Entry[] => [
  { label: t('Retirer de la liste…'), onClick: () => hideStandardStamp(stamp) },
  ...(hidden
    ? [{ label: t('Rétablir les tampons standard retirés ({n})', { n: hidden }), onClick: restoreStandardStamps }]
    : []),
];
