// What the panel and the dialog do with stamps. What can't be kept fails with a sentence.
import type { CustomStamp } from '../../../core/comments/customStamp';
import { STAMP_PRESETS } from '../../../core/comments/stampPresets';
import { t } from '../../i18n';
import { setHint } from '../../state/frame/status';
import { changeStamps } from '../../state/stamps/stampLibrary';
import { changeStampOrganization, groupNames } from '../../state/stamps/stampOrganization';
import { changeToolSettings, toolSettings } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import { conditions } from '../../window/conditions';
import { askConfirm, askText } from '../kit/dialogs/prompts';

/** The next click on a page sets it. */
export function takeStamp(app: AppWindow, stamp: CustomStamp) {
  changeToolSettings(app, { tool: 'stamp', stampId: stamp.id });
  tellTaken(app, [stamp]);
}

/** Nothing when the next click sets none of these: it has been said why there can be no comment. */
export function tellTaken(app: AppWindow, stamps: readonly CustomStamp[]) {
  const { tool, stampId } = app.get(toolSettings);
  const taken = stamps.find(({ id }) => tool === 'stamp' && id === stampId);
  if (taken)
    setHint(
      app,
      t('Tampon « {label} » : cliquez sur la page, ou appuyez sur Entrée, pour l’apposer.', { label: taken.label }),
    );
}

export async function addStamp(app: AppWindow, stamp: CustomStamp) {
  await changeStamps(stamps => [...stamps, stamp]);
  if (app.get(conditions).pages) takeStamp(app, stamp);
}

/** After `addStamp`, which has said why when there can be no comment. */
export function tellNewStamp(app: AppWindow, { label }: CustomStamp) {
  if (app.get(toolSettings).tool === 'stamp')
    setHint(
      app,
      t('Tampon « {label} » créé : cliquez sur une page, ou appuyez sur Entrée, pour l’apposer.', { label }),
    );
}

const changeStamp = (id: string, change: (stamp: CustomStamp) => CustomStamp) =>
  changeStamps(stamps => stamps.map(stamp => (stamp.id === id ? change(stamp) : stamp)));

export async function renameStamp({ id, label }: CustomStamp) {
  const typed = await askText({ title: t('Renommer le tampon'), label: t('Nouveau nom du tampon'), value: label });
  const name = typed?.trim();
  if (name && name !== label) await changeStamp(id, stamp => ({ ...stamp, label: name }));
}

/** Without a group, it leaves its own. */
export const fileStamp = ({ id }: CustomStamp, group?: string) =>
  changeStamp(id, ({ group: _, ...stamp }) => (group ? { ...stamp, group } : stamp));

/** With the stamp that it is made for. */
export async function createGroup(stamps: readonly CustomStamp[], stamp?: CustomStamp) {
  const typed = await askText({ title: t('Nouveau groupe'), label: t('Nom du nouveau groupe') });
  const name = typed?.trim();
  if (!name) return;
  changeStampOrganization(organization =>
    groupNames(organization, stamps).includes(name)
      ? organization
      : { ...organization, groups: [...organization.groups, { name }] },
  );
  if (stamp) await fileStamp(stamp, name);
}

/** Folds a group that is open, and unfolds one that is folded. */
export const toggleGroup = (name: string) =>
  changeStampOrganization(({ collapsed, ...organization }) => ({
    ...organization,
    collapsed: collapsed.includes(name) ? collapsed.filter(other => other !== name) : [...collapsed, name],
  }));

/** Folds these groups, and no others. */
export const foldGroups = (collapsed: readonly string[]) =>
  changeStampOrganization(organization => ({ ...organization, collapsed }));

export const setGroupIcon = (name: string, iconId: string) =>
  changeStampOrganization(organization => ({
    ...organization,
    groups: [...organization.groups.filter(group => group.name !== name), { name, iconId }],
  }));

/** Asks first. */
export async function deleteStamp(app: AppWindow, { id, label }: CustomStamp) {
  const agrees = await askConfirm({
    title: t('Supprimer le tampon'),
    message: t(
      'Supprimer le tampon « {label} » ? Il disparaît de vos tampons (ceux déjà apposés restent sur les pages).',
      { label },
    ),
    confirm: t('Supprimer'),
  });
  if (!agrees) return;
  await changeStamps(stamps => stamps.filter(stamp => stamp.id !== id));
  if (app.get(toolSettings).stampId === id) app.set(toolSettings, { stampId: STAMP_PRESETS[0].id });
}

/** Asks first. */
export async function hideStandardStamp({ id, label }: CustomStamp) {
  const agrees = await askConfirm({
    title: t('Retirer le tampon standard'),
    message: t(
      'Retirer le tampon standard « {label} » de la liste ? Vous pourrez le rétablir (clic droit sur un tampon standard).',
      { label },
    ),
    confirm: t('Retirer'),
  });
  if (!agrees) return;
  changeStampOrganization(({ hiddenStandard, ...organization }) => ({
    ...organization,
    hiddenStandard: [...new Set([...hiddenStandard, id])],
  }));
}

export const restoreStandardStamps = () =>
  changeStampOrganization(organization => ({ ...organization, hiddenStandard: [] }));
