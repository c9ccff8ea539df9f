/*
 * Draws the toolbar beside the selected page objects and places it within the page. The selection
 * is reduced to one surrounding box for the position, and to the page id with its objects for the
 * commands. The position is written straight to the element after rendering, because it depends on
 * the bar's measured size. The buttons offered depend on how many objects are selected and whether
 * they belong to a group.
 */
import { useLayoutEffect, useRef } from 'react';
import { unionOf } from '../../../core/geometry/geometry';
import { boxOfRect, rectOfBox } from '../../../core/viewer/pageLayout';
import { clamp } from '../../../shared/clamp';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { buttonBar } from '../kit/controls/buttonBar';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { ON_ITS_OWN } from '../kit/typedBox/onItsOwn';
import { copyObjects } from './copyObjects';
import { changeObjects, deleteObjects, regroup, turnObjects } from './editPageObjects';
import type { PlacedObject } from './placedObject';
import { objectProperties } from './properties/PropertiesHost';

/** In pixels: above the rotation handle, or below what is selected where there is no room. */
const [ABOVE, BELOW] = [62, 12];

/** Stands beside what is selected. */
export function ObjectBar({ frame, present }: { frame: PageFrame; present: readonly PlacedObject[] }) {
  const app = useAppWindow();
  const bar = useRef<HTMLDivElement>(null);
  const { page, width, height } = frame;
  // The union of the boxes of all selected objects. The reduce has no starting value, so present
  // must hold at least one object; an empty selection would throw.
  const around = boxOfRect(present.map(({ box }) => rectOfBox(box)).reduce(unionOf));
  const below = around.top + around.height + BELOW;
  const chosen = { pageId: page.id, objects: present.map(({ object }) => object) };
  // Grouping is offered from two keys on, ungrouping as soon as one selected key is in some group
  // of the page.
  const keys = chosen.objects.map(({ key }) => key);
  // The object itself when it is the only one, otherwise false, so the properties button has its
  // object at hand without a second test.
  const alone = keys.length === 1 && chosen.objects[0];

  // Runs after every render, before the browser paints, so the bar is not seen at its old place.
  // It has no dependency list because the buttons, and with them the width, change with the
  // selection.
  useLayoutEffect(() => {
    if (!bar.current) return;
    const { offsetWidth, offsetHeight, style } = bar.current;
    // Above if there is room: a top of 100 gives 38. With a top of 30 and a height of 20 it goes
    // below, at 62, provided the whole bar fits on the page; otherwise it stands at the page's top
    // edge, over the selection.
    const top = around.top >= ABOVE ? around.top - ABOVE : below + offsetHeight <= height ? below : 0;
    // Keeps the right end on the page: a bar 200 wide on a page of 600 starts at 400 at most. If
    // the bar is wider than the page, the inner maximum makes the limit 0 rather than negative.
    style.left = `${clamp(around.left, 0, Math.max(0, width - offsetWidth))}px`;
    style.top = `${top}px`;
  });

  return (
    <div
      ref={bar}
      role="toolbar"
      aria-label={t('Objet sélectionné')}
      className="page-object-bar"
      {...ON_ITS_OWN}
      {...buttonBar('horizontal')}
    >
      <IconButton icon="rotateLeft" label={t('Pivoter à gauche (90°)')} onClick={() => turnObjects(app, chosen, 270)} />
      <IconButton icon="rotateRight" label={t('Pivoter à droite (90°)')} onClick={() => turnObjects(app, chosen, 90)} />
      <IconButton
        icon="layers"
        label={t('Premier plan')}
        onClick={() => changeObjects(app, chosen, () => ({ order: 'front' }))}
      />
      <IconButton icon="cut" label={t('Couper (Ctrl+X)')} onClick={() => copyObjects(app, chosen, true)} />
      <IconButton icon="copy" label={t('Copier (Ctrl+C)')} onClick={() => copyObjects(app, chosen, false)} />
      <IconButton icon="delete" label={t('Supprimer (Suppr)')} onClick={() => deleteObjects(app, chosen)} />
      {alone && (
        <IconButton
          icon="properties"
          label={t('Propriétés de l’image…')}
          onClick={() => app.set(objectProperties, { shown: { pageId: page.id, object: alone } })}
        />
      )}
      {keys.length > 1 && (
        <Button kind="plain" title={t('Grouper (Ctrl+G)')} onClick={() => regroup(app, page.id, keys, true)}>
          {t('Grouper')}
        </Button>
      )}
      {page.objectGroups?.some(group => group.some(key => keys.includes(key))) && (
        <Button kind="plain" title={t('Dissocier (Ctrl+Maj+G)')} onClick={() => regroup(app, page.id, keys, false)}>
          {t('Dissocier')}
        </Button>
      )}
    </div>
  );
}
