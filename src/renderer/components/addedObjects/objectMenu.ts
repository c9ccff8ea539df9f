import type { AddedObject } from '../../../core/addedObjects/addedObject';
import { tableOfPart } from '../../../core/addedObjects/textOfPage';
import { IMAGE_EFFECTS } from '../../../core/images/imageEffects';
import { ARRANGE_LABELS, type ArrangeOperation } from '../../../core/placed/arrangeLabels';
import { t } from '../../i18n';
import { selectedObjects } from '../../state/addedObjects';
import type { AppWindow } from '../../window/appWindow';
import { provided } from '../../window/feature';
import type { MenuEntry } from '../kit/menus/Menu';
import { arrangeSelected, copySelected, removeSelected, stackSelected, thingsAmong, turnSelected } from './editObjects';
import { pasteCopied } from './pasteCopied';
import { applyEffect, saveImage } from './pictures';
import { openText } from './typing/openText';

/** What can be done with the objects that are selected on a page. Null is a separating line. */
export function objectMenu(app: AppWindow): (MenuEntry | null | false)[] {
  const { page, objects = [] } = app.get(selectedObjects) ?? {};
  const [first] = objects;
  if (!page || !first) return [];
  const things = thingsAmong(objects);
  const isTable = (parts: readonly AddedObject[]) => parts.some(({ id }) => tableOfPart(id));
  return [
    ...(objects.length === 1 && first.kind === 'text'
      ? [{ label: t('Modifier le texte'), onClick: () => openText(app, page.id, first) }, null]
      : []),
    { label: t('Couper'), onClick: () => copySelected(app, true) },
    { label: t('Copier'), onClick: () => copySelected(app, false) },
    { label: t('Coller'), onClick: () => pasteCopied(app, page.id) },
    null,
    ...(things.length === 1 ? imageEntries(app, page.id, first) : arrangeEntries(app, things.length)),
    { label: t('Pivoter à droite'), disabled: things.every(isTable), onClick: () => turnSelected(app) },
    { label: t('Mettre au premier plan'), onClick: () => stackSelected(app, 'front') },
    { label: t('Mettre à l’arrière-plan'), onClick: () => stackSelected(app, 'back') },
    null,
    { label: t('Supprimer'), icon: 'delete', onClick: () => removeSelected(app) },
  ];
}

function imageEntries(app: AppWindow, pageId: string, image: AddedObject): (MenuEntry | null)[] {
  if (image.kind !== 'image') return [];
  return [
    { label: t('Enregistrer l’image…'), onClick: () => saveImage(app, pageId, image) },
    ...(app.get(provided).commands.editImageExternal
      ? [{ label: t('Retoucher l’image'), onClick: () => app.command('editImageExternal') }]
      : []),
    null,
    ...IMAGE_EFFECTS.map(({ id, label }) => ({
      label: t('Effet : {x}', { x: t(label) }),
      onClick: () => applyEffect(app, pageId, image, id),
    })),
    null,
  ];
}

const FROM_THREE: readonly string[] = ['distributeHorizontal', 'distributeVertical'];

const arrangeEntries = (app: AppWindow, count: number): (MenuEntry | null)[] => [
  ...Object.entries(ARRANGE_LABELS).map(([operation, label]) => ({
    label: t(label),
    disabled: count < 3 && FROM_THREE.includes(operation),
    onClick: () => arrangeSelected(app, operation as ArrangeOperation),
  })),
  null,
];
