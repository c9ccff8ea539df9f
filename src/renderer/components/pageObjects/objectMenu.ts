/*
 * Builds the context menu of a page's selected objects as a plain list of entries, each of which
 * calls an editing function only when it is clicked. A deleted object under the pointer gets a
 * one-entry menu that brings it back. Otherwise the entries act on the whole selection through one
 * shared target, the page id with its objects. Actions that make sense for a single picture are
 * added only when one object is selected, and the grouping entries depend on how many are selected
 * and on the page's groups.
 */
import type { PageRef } from '../../../core/document/pageRef';
import { IMAGE_EFFECTS, type ImageEffect } from '../../../core/images/imageEffects';
import type { ObjectEdit } from '../../../core/pageObjects/objectEdit';
import { t, ts } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import type { MenuEntry } from '../kit/menus/Menu';
import { copyObjects, pictureAction } from './copyObjects';
import { changeObjects, deleteObjects, regroup, resetObjects, restoreObject, turnObjects } from './editPageObjects';
import type { PlacedObject } from './placedObject';
import { objectProperties } from './properties/PropertiesHost';

/**
 * Transparency is the complement of what is stored: 25 % transparent is an opacity of 0.75. Full
 * opacity is undefined rather than 1, so that the edit carries no opacity at all.
 */
const OPACITIES: readonly [label: string, opacity: number | undefined][] = [
  [t('Opaque'), undefined],
  [t('Transparence 25 %'), 0.75],
  [t('Transparence 50 %'), 0.5],
  [t('Transparence 75 %'), 0.25],
];
const ORDERS: readonly [label: string, order: ObjectEdit['order']][] = [
  [t('Premier plan'), 'front'],
  [t('Arrière-plan'), 'back'],
  [t('Ordre d’origine'), undefined],
];

/** What can be done with `present`, all that is selected and not deleted. `pressed` is under the pointer. */
export function objectMenu(
  app: AppWindow,
  { id: pageId, objectGroups = [] }: PageRef,
  pressed: PlacedObject,
  present: readonly PlacedObject[],
): (MenuEntry | null | false)[] {
  // Restoring acts on the pressed object alone, since `present` holds nothing that is deleted.
  if (pressed.edit.deleted)
    return [
      {
        label: ts('Rétablir', 'Rétablir (ce qui est supprimé)'),
        onClick: () => restoreObject(app, pageId, pressed.object),
      },
    ];

  const chosen = { pageId, objects: present.map(({ object }) => object) };
  const keys = chosen.objects.map(({ key }) => key);
  const isAlone = keys.length === 1;
  // One shared key is enough. With a group of a and b and only b selected, ungrouping is offered
  // although grouping is not.
  const isGrouped = objectGroups.some(group => group.some(key => keys.includes(key)));
  // Degrees run clockwise, so a quarter turn to the left is 270.
  const turn = (label: string, degrees: number) => ({ label, onClick: () => turnObjects(app, chosen, degrees) });
  // The patch is worked out from an object's edit at the time of the click, not when the menu is
  // built. The flips need this: unset becomes true, and true becomes undefined rather than false,
  // which leaves no trace of a flip that was undone.
  const change = (label: string, patch: (edit: ObjectEdit) => Partial<ObjectEdit>) => ({
    label,
    onClick: () => changeObjects(app, chosen, ({ edit }) => patch(edit)),
  });
  const picture = (label: string, action: 'save' | 'edit' | 'effect', effect?: ImageEffect) => ({
    label,
    onClick: () => pictureAction(app, chosen, action, effect),
  });

  // A null entry parts two groups, while false stands for an entry that doesn't apply. The
  // separator before the grouping entries is therefore false too when neither of them is there.
  return [
    turn(t('Pivoter à droite (90°)'), 90),
    turn(t('Pivoter à gauche (90°)'), 270),
    turn(t('Pivoter de 45°'), 45),
    null,
    change(t('Retourner horizontalement'), ({ flipH }) => ({ flipH: !flipH || undefined })),
    change(t('Retourner verticalement'), ({ flipV }) => ({ flipV: !flipV || undefined })),
    null,
    ...OPACITIES.map(([label, opacity]) => change(label, () => ({ opacity }))),
    null,
    ...ORDERS.map(([label, order]) => change(label, () => ({ order }))),
    (!isAlone || isGrouped) && null,
    !isAlone && { label: t('Grouper (Ctrl+G)'), onClick: () => regroup(app, pageId, keys, true) },
    isGrouped && { label: t('Dissocier (Ctrl+Maj+G)'), onClick: () => regroup(app, pageId, keys, false) },
    null,
    { label: t('Couper'), onClick: () => copyObjects(app, chosen, true) },
    { label: t('Copier l’image'), onClick: () => copyObjects(app, chosen, false) },
    picture(t('Enregistrer l’image…'), 'save'),
    ...(isAlone
      ? [
          picture(t('Modifier dans un autre programme…'), 'edit'),
          null,
          ...IMAGE_EFFECTS.map(({ id, label }) => picture(t('Effet : {x}', { x: t(label) }), 'effect', id)),
          null,
          {
            label: t('Propriétés de l’image…'),
            onClick: () => app.set(objectProperties, { shown: { pageId, object: pressed.object } }),
          },
        ]
      : []),
    null,
    { label: t('Position et aspect d’origine'), onClick: () => resetObjects(app, chosen) },
    { label: t('Supprimer'), icon: 'delete', onClick: () => deleteObjects(app, chosen) },
  ];
}
