/*
 * Draws the added objects of a page as boxes over it and turns presses, keys and menus on them
 * into edits. The tool in use and the selection decide which boxes react; the layer around them
 * holds the handlers and passes what happens to the drag, edit and typing functions. While a
 * corner is dragged, the changed object lives in local state and is drawn in place of the page's
 * own. Chosen tables get one more frame around their parts.
 */
import { memo, useMemo, useState } from 'react';
import type { AddedObject } from '../../../core/addedObjects/addedObject';
import { shapeLabel } from '../../../core/addedObjects/shapes';
import { hasCome, isTextOfPage, tableOfPart, wholeOf } from '../../../core/addedObjects/textOfPage';
import { t } from '../../i18n';
import { chooseTool, endPlacing, type Tool, toolSettings } from '../../state/tools';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { ContextMenu } from '../kit/menus/Menu';
import { arrowMove } from '../kit/pageLayers/arrowMove';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { uprightBox } from '../kit/pageLayers/uprightBox';
import { type OpenedMenu, type PlacedThings, placedEvents } from '../kit/placed/placedEvents';
import { placedKeys, selectFocused } from '../kit/placed/placedKeys';
import { usePlacedSelection } from '../kit/placed/usePlacedSelection';
import { dragCorner, dragObjects } from './dragObjects';
import { boundsOfAll, moveSelected, removeSelected, thingsAmong } from './editObjects';
import { ObjectPicture, ShapeReach } from './ObjectPicture';
import { objectMenu } from './objectMenu';
import { openText } from './typing/openText';

/** With these tools, what was added to a page is selected, dragged and opened. */
const TOOLS: readonly Tool[] = ['select', 'editObject'];

/** The added objects of a page. */
export function ObjectBoxes({ frame, typedId }: { frame: PageFrame; typedId: string | undefined }) {
  const app = useAppWindow();
  const { page, minor } = frame;
  // What dragCorner reports during a resize. It replaces the page's object of the same id in the
  // drawing below, so the other boxes have nothing to redraw.
  const [resized, setResized] = useState<AddedObject | null>(null);
  const [menu, setMenu] = useState<OpenedMenu | null>(null);
  const takesAll = useSlice(toolSettings, ({ tool }) => TOOLS.includes(tool) && !minor);
  // Who drags the signature that he has just placed wants it elsewhere, not a second one.
  const takesChosen = useSlice(toolSettings, ({ tool }) => tool === 'signature' && !minor);
  // With the signature tool only chosen objects react, so a press elsewhere remains free for
  // placing. When neither case holds, the layer gets no handlers at all.
  const isActive = takesAll || takesChosen;
  const selectsText = useSlice(toolSettings, ({ tool }) => tool === 'select');
  const { chosen, isChosen, layer, selecting } = usePlacedSelection('objects', page.id);

  // The frame may be a new object at each render. The matrix is compared as text, so that place
  // keeps its identity and the memo of ObjectBox can hold.
  const { scale, toLayer } = frame;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page that has changed brings an equal matrix
  const place = useMemo(() => ({ scale, toLayer }), [scale, String(toLayer)]);

  /** Who drags over an amount wants to select it. A whole table is dragged once it has been selected as an object. */
  const takes = ({ id }: AddedObject) =>
    (takesAll && !(selectsText ? isTextOfPage(id) : hasCome(id))) || (isActive && isChosen.has(id));

  // The chosen objects are grouped into the things they belong to. A group of one part has its own
  // box and needs no frame; one of several parts gets a single frame around their common bounds,
  // turned like the first part.
  const chosenTables = minor
    ? []
    : thingsAmong(page.objects.filter(({ id }) => isChosen.has(id))).filter(parts => parts.length > 1);

  const things: PlacedThings = {
    ...selecting,
    // An id stands for the whole it belongs to, so that a part of a table brings the others along.
    groupOf: id => wholeOf(page.objects, id),
    drag(press) {
      // The tool changes before the drag begins, and stays on selection afterwards.
      if (takesChosen) chooseTool(app, 'select');
      // A press on the corner handle resizes; any other press moves.
      if (press.handle) dragCorner(app, frame, press, setResized);
      else dragObjects(app, frame, press);
    },
    open(id) {
      // Looked up among the page's present objects. Images and shapes have nothing to type in, so
      // opening them does nothing.
      const object = page.objects.find(object => object.id === id);
      if (object?.kind === 'text') openText(app, page.id, object);
    },
    openMenu: setMenu,
  };
  const takeKey = placedKeys(things, {
    arrow: press => arrowMove(frame, press),
    move: by => moveSelected(app, by),
    remove: () => removeSelected(app),
    // Keys other than Escape give false without ending a placing.
    take: ({ key }) => key === 'Escape' && endPlacing(app),
  });

  return (
    <>
      <div
        ref={layer}
        className="added-objects"
        {...(isActive && { ...placedEvents(things), onFocus: selectFocused(things), onKeyDown: takeKey })}
      >
        {page.objects.map(
          object =>
            object.id !== typedId && (
              <ObjectBox
                key={object.id}
                place={place}
                object={resized?.id === object.id ? resized : object}
                isActive={takes(object)}
                isChosen={!minor && isChosen.has(object.id)}
                hasCorner={chosen.length === 1 && chosen[0] === object.id}
              />
            ),
        )}
        {chosenTables.map(parts => (
          <div
            key={parts[0]?.id}
            className="added-object chosen table-frame"
            style={uprightBox(frame, { rect: boundsOfAll(parts), rotation: parts[0]?.rotation ?? 0 })}
          />
        ))}
      </div>
      {menu && <ContextMenu x={menu.x} y={menu.y} items={objectMenu(app)} onClose={() => setMenu(null)} />}
    </>
  );
}

interface ObjectBoxProps {
  /**
   * Just the two parts of the frame that a box draws with: passing the whole frame would redraw
   * every box whenever anything else in it changed.
   */
  place: Pick<PageFrame, 'scale' | 'toLayer'>;
  object: AddedObject;
  /**
   * An active box gets a focusable grip with the role of a button; an inactive one is announced as
   * an image, under the same name.
   */
  isActive: boolean;
  isChosen: boolean;
  /**
   * True when this object alone is chosen: with two chosen, neither shows a corner. A text never
   * shows one.
   */
  hasCorner: boolean;
}

/**
 * Read out by screen readers: a text is named by its own words, a shape by its label.
 */
const nameOf = (object: AddedObject) =>
  object.kind === 'text' ? object.text : object.kind === 'image' ? t('Image') : shapeLabel(object.shape);

/** Each object draws only when it changes: a page may have hundreds. */
const ObjectBox = memo(function ObjectBox({ place, object, isActive, isChosen, hasCorner }: ObjectBoxProps) {
  // Set only while a shape is not chosen. Its grip is then marked "of-shape" and ShapeReach is
  // drawn as well; once chosen, the shape has the same plain grip as other objects.
  const shape = object.kind === 'shape' && !isChosen ? object : undefined;
  return (
    <div
      className={classes('added-object', isChosen && 'chosen', tableOfPart(object.id) && 'of-table')}
      data-key={object.id}
      style={uprightBox(place, object)}
      {...(!isActive && { role: 'img', 'aria-label': nameOf(object) })}
    >
      <ObjectPicture object={object} scale={place.scale} />
      {isActive && (
        // biome-ignore lint/a11y/useSemanticElements: a button would keep the drag to itself
        <div
          className={classes('object-grip', shape && 'of-shape')}
          role="button"
          tabIndex={0}
          aria-label={nameOf(object)}
          aria-pressed={isChosen}
        />
      )}
      {isActive && shape && <ShapeReach shape={shape} scale={place.scale} />}
      {isActive && hasCorner && object.kind !== 'text' && (
        <div
          className="object-corner"
          data-handle="resize"
          title={t('Glisser pour redimensionner (Maj : sans garder les proportions)')}
        />
      )}
    </div>
  );
});
