/*
 * Draws the form fields of one page as a layer and turns pointer and keyboard input into
 * selecting, moving, resizing, drawing and deleting them. FieldSurface chooses between the surface
 * for picking the tab order and the general one. In the latter, fields and tool come from shared
 * state, while one object of callbacks serves both the pointer and the key handlers. The sketch
 * and the open menu are local. Rects stay in page coordinates and go through toLayer to be shown.
 */
import './FieldSurface.css';
import { type KeyboardEvent, type PointerEvent, useMemo, useState } from 'react';
import { FIELD_KIND_LABELS } from '../../../../core/forms/fieldKinds';
import type { FormField } from '../../../../core/forms/fields/formField';
import { type Rect, transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import type { LayerProps } from '../../../layers';
import { fieldEditing, fieldsOn, mayEditFields, removeFields } from '../../../state/forms/fieldEditing';
import { drawnField, endPlacing, toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { ContextMenu } from '../../kit/menus/Menu';
import { arrowMove } from '../../kit/pageLayers/arrowMove';
import { type PageFrame, usePageFrame, useSteadyFrame } from '../../kit/pageLayers/pageFrame';
import { traceRect } from '../../kit/pageLayers/traceRect';
import { type OpenedMenu, type PlacedThings, placedEvents } from '../../kit/placed/placedEvents';
import { placedKeys, selectFocused } from '../../kit/placed/placedKeys';
import { usePlaceByKey } from '../../kit/placed/usePlaceByKey';
import { usePlacedSelection } from '../../kit/placed/usePlacedSelection';
import { useNearFields } from '../pictures/nearFields';
import { dragFields } from './dragFields';
import { drawField } from './drawField';
import { growFields, nudgeFields, selectPageFields } from './editFields';
import { crowdedFields, FieldBox, FieldTab } from './FieldBox';
import { PickingSurface } from './PickingSurface';

/** Fields are drawn here, and edited. While the form is filled in, only the tabs above new ones have the pointer. */
export default function FieldSurface(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const isEditing = useSlice(toolSettings, ({ tool }) => tool === 'fieldEdit');
  // Picking also needs the edit tool: with another tool chosen the general surface is back, even
  // if picked is still set.
  const isPicking = useSlice(fieldEditing, ({ picked }) => !!picked) && isEditing;
  // Surface is a component of its own so that its hooks run only once there is a frame.
  return frame && (isPicking ? <PickingSurface {...frame} /> : <Surface {...frame} />);
}

function Surface(frame: PageFrame) {
  const app = useAppWindow();
  const { page, toLayer } = frame;
  const tool = useSlice(toolSettings, ({ tool }) => tool);
  // With neither of the two, the form is being filled in and tabs are shown instead of boxes.
  const [isEditing, drawn] = [tool === 'fieldEdit', drawnField(tool)];
  const fields = useSlice(fieldsOn, fieldsOf => fieldsOf(page));
  const [sketch, setSketch] = useState<Rect | null>(null);
  const [menu, setMenu] = useState<OpenedMenu | null>(null);
  const { chosen, isChosen, layer, selecting } = usePlacedSelection('fields', page.id);

  const steady = useSteadyFrame(frame);
  const near = useNearFields(isEditing ? steady : undefined, fields, layer);
  const isNear = useMemo(() => near && new Set(near), [near]);

  const fieldAt = (id: string | undefined) => fields.find(field => field.id === id);
  function open(field: FormField | undefined) {
    if (field && mayEditFields(app)) app.set(fieldEditing, { dialog: { pageId: page.id, field } });
  }

  function pressBeside(press: PointerEvent<HTMLElement>) {
    const { currentTarget } = press;
    selecting.select([]);
    if (drawn)
      traceRect(app, frame, currentTarget, press, {
        // The tool is read at each call, since it may change during the drag while the value of
        // this render would not. Once it draws no field, the sketch is cleared, and end adds
        // nothing.
        draw: rect => setSketch(drawnField(app.get(toolSettings).tool) ? rect : null),
        end: (rect, at) => {
          const kind = drawnField(app.get(toolSettings).tool);
          if (kind) void drawField(app, frame, kind, rect, at);
        },
      });
    // Focus brings the following keys to this layer; preventScroll keeps the page from jumping
    // under the pointer.
    currentTarget.focus({ preventScroll: true });
  }

  const things: PlacedThings = {
    ...selecting,
    drag: press => dragFields(app, frame, press),
    pressBeside,
    open: id => open(fieldAt(id)),
    openMenu: setMenu,
  };
  const takeKey = placedKeys(things, {
    arrow: press => arrowMove(frame, press),
    move: (by, ids) => nudgeFields(app, page.id, by, ids),
    // Keys deliver ids, but removeFields wants the fields themselves, grouped by page.
    remove: ids => removeFields(app, new Map([[page.id, fields.filter(({ id }) => ids.includes(id))]])),
    // Escape first tries to end placing. Only if that reports nothing done does the key go on to
    // takeFieldKey.
    take: press => (press.key === 'Escape' && endPlacing(app)) || takeFieldKey(app, frame, press, selecting.selected()),
  });
  // A key gives a point but no rectangle, hence the null.
  usePlaceByKey(frame, layer, at => drawn && void drawField(app, frame, drawn, null, at));

  // In the same order as fields: crowdedFields and the drawing below match the two by index.
  const boxes = useMemo(() => fields.map(({ rect }) => transformRect(toLayer, rect)), [fields, toLayer]);
  // Null while fields are edited, which below also decides between boxes and tabs.
  const crowded = useMemo(() => (isEditing ? null : crowdedFields(fields, boxes)), [isEditing, fields, boxes]);
  // The menu holds an id only, and the field is looked up at each render: if it is gone meanwhile,
  // the menu is no longer shown.
  const clicked = menu && fieldAt(menu.id);
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useAriaPropsSupportedByRole: it has a role when it has the keyboard */}
      <div
        ref={layer}
        className={classes('field-surface', isEditing && 'editing', drawn && 'drawing')}
        tabIndex={drawn ? 0 : -1}
        role={isEditing || drawn ? 'application' : 'none'}
        aria-label={drawn && t('{x} : Entrée pour placer le champ ici', { x: t(FIELD_KIND_LABELS[drawn]) })}
        {...placedEvents(things)}
        onFocus={selectFocused(things)}
        onKeyDown={takeKey}
      >
        {fields.map((field, at) => {
          // While editing, a field that is not near is not drawn, unless it is chosen. isNear
          // holds indexes, isChosen holds ids.
          if (isEditing && isNear && !isNear.has(at) && !isChosen.has(field.id)) return null;
          const placed = { field, isChosen: isChosen.has(field.id), ...boxOfRect(boxes[at] as Rect) };
          // The handle appears for a single chosen field; with two chosen, neither has one.
          if (!crowded)
            return <FieldBox key={field.id} {...placed} hasHandle={chosen.length === 1 && chosen[0] === field.id} />;
          // A field with an origin gets no tab here: only fields without one can be moved while
          // the form is filled in.
          return !field.origin && <FieldTab key={field.id} {...placed} isCrowded={crowded.has(field)} />;
        })}
        {sketch && <div className="field-sketch" style={boxOfRect(transformRect(toLayer, sketch))} />}
      </div>
      {menu && clicked && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={[
            { label: t('Propriétés…'), onClick: () => open(clicked) },
            null,
            {
              label: t('Supprimer'),
              icon: 'delete',
              onClick: () => removeFields(app, new Map([[page.id, [clicked]]])),
            },
          ]}
          onClose={() => setMenu(null)}
        />
      )}
    </>
  );
}

/** With Ctrl, arrows move the lower right corner as it is seen. */
function takeFieldKey(app: AppWindow, frame: PageFrame, press: KeyboardEvent, selected: readonly string[]) {
  const { key, shiftKey, altKey, ctrlKey } = press;
  if (!ctrlKey) return false;
  // Ctrl is passed as not pressed, so that arrowMove sees a plain arrow; Shift and Alt keep their
  // effect.
  const by = arrowMove(frame, { key, shiftKey, altKey, ctrlKey: false });
  if (by && selected.length) growFields(app, frame.page.id, by, selected);
  else if (key.toLowerCase() === 'a' && !shiftKey)
    void selectPageFields(app, drawnField(app.get(toolSettings).tool), frame.page.id);
  else return false;
  // True tells the caller that the key was used. Ctrl with an arrow but no selection, or Ctrl +
  // Shift + A, ends in false instead.
  return true;
}
