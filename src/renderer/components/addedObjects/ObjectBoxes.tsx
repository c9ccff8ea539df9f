import {
  type KeyboardEvent,
  type MouseEvent,
  memo,
  type PointerEvent,
  type SyntheticEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { AddedObject } from '../../../core/addedObjects/addedObject';
import { shapeLabel } from '../../../core/addedObjects/shapes';
import { t } from '../../i18n';
import { selectedObjects, selectObjects } from '../../state/addedObjects';
import { selection } from '../../state/selection';
import { type Tool, toolSettings } from '../../state/tools';
import { useAppWindow, useSlice } from '../../window/hooks';
import { arrowMove } from '../kit/arrowMove';
import { classes } from '../kit/classes';
import { ContextMenu } from '../kit/Menu';
import type { PageFrame } from '../kit/pageFrame';
import { clearSelection } from '../kit/pageText/selectedText';
import { uprightBox } from '../kit/uprightBox';
import { dragCorner, dragObjects } from './dragObjects';
import { moveSelected } from './editObjects';
import { ObjectPicture, ShapeReach } from './ObjectPicture';
import { objectMenu } from './objectMenu';
import { openText } from './typing/openText';

const NONE: readonly string[] = [];

const objectIdAt = ({ target }: SyntheticEvent) =>
  target instanceof Element ? target.closest<HTMLElement>('[data-object]')?.dataset.object : undefined;

/** With these tools, what was added to a page is selected, dragged and opened. */
const TOOLS: readonly Tool[] = ['select', 'editObject'];

/** The added objects of a page. */
export function ObjectBoxes({ frame, typedId }: { frame: PageFrame; typedId: string | undefined }) {
  const app = useAppWindow();
  const { page, minor } = frame;
  const layer = useRef<HTMLDivElement>(null);
  const settle = useRef<(() => void) | null>(null);
  const [resized, setResized] = useState<AddedObject | null>(null);
  const [menu, setMenu] = useState<{ x: number; y: number } | null>(null);
  const isActive = useSlice(toolSettings, ({ tool }) => TOOLS.includes(tool) && !minor);
  const chosen = useSlice(selection, ({ objects }) =>
    !minor && objects?.pageId === page.id ? objects.objectIds : NONE,
  );
  const isChosen = useMemo(() => new Set(chosen), [chosen]);

  const { scale, toLayer } = frame;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page that has changed brings an equal matrix
  const place = useMemo(() => ({ scale, toLayer }), [scale, String(toLayer)]);

  // What was dragged is drawn at its new place by now.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list is what it waits for
  useLayoutEffect(() => {
    settle.current?.();
    settle.current = null;
  }, [page.objects]);

  const select = (ids: readonly string[]) => selectObjects(app, page.id, ids);
  /** Several events may come before the next drawing. */
  function present() {
    const { objects } = app.get(selection);
    return objects?.pageId === page.id ? objects.objectIds : NONE;
  }

  function press(event: PointerEvent) {
    const id = objectIdAt(event);
    if (!id || event.button !== 0 || !layer.current) return;
    event.stopPropagation();
    const isAdded = event.shiftKey || event.ctrlKey || event.metaKey;
    const before = present();
    if (isAdded) select(before.includes(id) ? before.filter(other => other !== id) : [...before, id]);
    else if (!before.includes(id)) select([id]);

    const { objects = [] } = app.get(selectedObjects) ?? {};
    const pressed = objects.find(object => object.id === id);
    if (!pressed) return;
    if ((event.target as Element).matches('.object-corner'))
      return dragCorner(app, frame, event.nativeEvent, pressed, setResized);
    dragObjects(app, frame, {
      press: event.nativeEvent,
      objects,
      layer: layer.current,
      settle(back) {
        settle.current = back;
      },
      // Of several the pressed one alone, since nothing was dragged.
      click: () => !isAdded && select([id]),
    });
  }

  function open(event: SyntheticEvent) {
    const object = page.objects.find(({ id }) => id === objectIdAt(event));
    if (object?.kind === 'text') openText(app, page.id, object);
  }

  function openMenu(event: MouseEvent) {
    const id = objectIdAt(event);
    if (!id) return;
    event.preventDefault();
    event.stopPropagation();
    if (!present().includes(id)) select([id]);
    setMenu({ x: event.clientX, y: event.clientY });
  }

  function takeKey(event: KeyboardEvent) {
    const move = arrowMove(frame, event);
    if (event.key === 'Enter') open(event);
    else if (move) moveSelected(app, move);
    else return;
    event.preventDefault();
  }

  return (
    <>
      <div
        ref={layer}
        className="added-objects"
        {...(isActive && {
          onPointerDown: press,
          // The text below would be selected.
          onMouseDown(event: MouseEvent) {
            event.preventDefault();
            clearSelection();
            const box = (event.target as Element).closest('.added-object');
            box?.querySelector<HTMLElement>('.object-grip')?.focus({ preventScroll: true });
          },
          // The page below would be selected.
          onClick: (event: MouseEvent) => event.stopPropagation(),
          onDoubleClick: open,
          onContextMenu: openMenu,
          onKeyDown: takeKey,
          onFocus(event: SyntheticEvent<HTMLElement>) {
            const id = objectIdAt(event);
            if (id && (event.target as Element).matches(':focus-visible') && !present().includes(id)) select([id]);
          },
        })}
      >
        {page.objects.map(
          object =>
            object.id !== typedId && (
              <ObjectBox
                key={object.id}
                place={place}
                object={resized?.id === object.id ? resized : object}
                isActive={isActive}
                isChosen={isChosen.has(object.id)}
                hasCorner={chosen.length === 1 && chosen[0] === object.id}
              />
            ),
        )}
      </div>
      {menu && <ContextMenu {...menu} items={objectMenu(app)} onClose={() => setMenu(null)} />}
    </>
  );
}

interface ObjectBoxProps {
  place: Pick<PageFrame, 'scale' | 'toLayer'>;
  object: AddedObject;
  isActive: boolean;
  isChosen: boolean;
  hasCorner: boolean;
}

const nameOf = (object: AddedObject) =>
  object.kind === 'text' ? object.text : object.kind === 'image' ? t('Image') : shapeLabel(object.shape);

/** Each draws only when it changes: a page may have hundreds. */
const ObjectBox = memo(function ObjectBox({ place, object, isActive, isChosen, hasCorner }: ObjectBoxProps) {
  const shape = object.kind === 'shape' && !isChosen ? object : undefined;
  return (
    <div
      className={classes('added-object', isChosen && 'chosen')}
      data-object={object.id}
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
        <div className="object-corner" title={t('Glisser pour redimensionner (Maj : sans garder les proportions)')} />
      )}
    </div>
  );
});
