import {
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type SyntheticEvent,
  use,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { intersect, type Rect, transformRect } from '../../../core/document/geometry';
import { drawingOrder } from '../../../core/pageObjects/drawingOrder';
import { isChanged } from '../../../core/pageObjects/objectEdit';
import { boxOfRect, rectOfBox } from '../../../core/viewer/pageLayout';
import { pageObjects } from '../../pdf/editing/pageObjects';
import { selection } from '../../state/selection';
import { useAppWindow, useSlice } from '../../window/hooks';
import { ContextMenu } from '../kit/Menu';
import { PictureHolder } from '../kit/PageCanvas';
import type { PageFrame } from '../kit/pageFrame';
import { clearSelection } from '../kit/pageText/selectedText';
import { traceRect } from '../kit/traceRect';
import { useOncePictured } from '../kit/useOncePictured';
import { selectObjects } from './chosenObjects';
import { type DragKind, dragFrames } from './dragFrames';
import { editsOf, groupOf, restoreObject } from './editPageObjects';
import { ObjectBar } from './ObjectBar';
import { ObjectFrames } from './ObjectFrames';
import { ObjectHandles } from './ObjectHandles';
import { takeObjectKey } from './objectKeys';
import { objectMenu } from './objectMenu';
import { placeObject } from './placedObject';

const NONE: readonly string[] = [];
/** In pixels, both ways: a smaller frame is a click. */
const LEAST_MARQUEE = 4;

const isAdding = ({ shiftKey, ctrlKey, metaKey }: PointerEvent | globalThis.PointerEvent) =>
  shiftKey || ctrlKey || metaKey;

/** Lies over a page's own content, and has the pointer there alone. */
export function ObjectSurface({ frame }: { frame: PageFrame }) {
  const app = useAppWindow();
  const { page, source, toLayer } = frame;
  const read = use(pageObjects(source, page.pageIndex));
  const picture = use(PictureHolder);
  const layer = useRef<HTMLDivElement>(null);
  const [settling, setSettling] = useState<(() => void) | null>(null);
  const [marquee, setMarquee] = useState<Rect | null>(null);
  const [menu, setMenu] = useState<{ x: number; y: number; key: string } | null>(null);

  const placed = useMemo(() => {
    const editOf = editsOf(page);
    const sheet: Rect = [0, 0, frame.width, frame.height];
    return (
      drawingOrder(read, page.objectEdits)
        .map(object => placeObject(frame, object, editOf(object)))
        // What a file has beyond the edges of a page was never seen; what was brought there is still wanted.
        .filter(({ edit, box }) => isChanged(edit) || intersect(rectOfBox(box), sheet))
    );
  }, [read, page, frame]);
  const chosen = useSlice(selection, ({ pageObjects }) => (pageObjects?.pageId === page.id ? pageObjects.keys : NONE));
  const isChosen = useMemo(() => new Set(chosen), [chosen]);
  const present = useMemo(
    () => placed.filter(({ object, edit }) => isChosen.has(object.key) && !edit.deleted),
    [placed, isChosen],
  );

  // What was dragged is drawn at its new place by now.
  useOncePictured(frame, !!settling, () => setSettling(null));
  useEffect(() => () => settling?.(), [settling]);

  const select = (keys: readonly string[]) => selectObjects(app, page.id, keys);
  /** With all that is grouped with it, and itself last. */
  const withGroup = (key: string) => [...groupOf(page, key).filter(other => other !== key), key];
  /** Several events may come before the next drawing. */
  function selected() {
    const { pageObjects } = app.get(selection);
    return pageObjects?.pageId === page.id ? pageObjects.keys : NONE;
  }
  const without = (keys: readonly string[], removed: readonly string[]) => keys.filter(key => !removed.includes(key));
  function toggle(key: string) {
    const [before, group] = [selected(), withGroup(key)];
    select(before.includes(key) ? without(before, group) : [...without(before, group), ...group]);
  }

  const placedAt = ({ target }: SyntheticEvent) => {
    const key = target instanceof Element ? target.closest<HTMLElement>('[data-key]')?.dataset.key : undefined;
    return placed.find(({ object }) => object.key === key);
  };

  function press(event: PointerEvent) {
    if (event.button !== 0 || !layer.current) return;
    const pressed = placedAt(event);
    if (!pressed) return traceMarquee(event);
    event.stopPropagation();
    const { key } = pressed.object;
    const kind = (event.target as HTMLElement).dataset.handle as DragKind | undefined;
    if (!kind && isAdding(event)) return toggle(key);
    if (!selected().includes(key)) select(withGroup(key));
    const keys = new Set(kind ? [key] : selected());
    if (pressed.edit.deleted) return;
    dragFrames(app, frame, {
      kind: kind ?? 'move',
      press: event.nativeEvent,
      dragged: placed.filter(({ object, edit }) => keys.has(object.key) && !edit.deleted),
      layer: layer.current,
      picture: picture.current,
      settle: remove => setSettling(() => remove),
      // Of several the pressed one alone, since nothing was dragged.
      click: () => !kind && select(withGroup(key)),
    });
  }

  function traceMarquee(event: PointerEvent) {
    traceRect(app, frame, layer.current, event, {
      draw: setMarquee,
      end(rect) {
        const traced = transformRect(toLayer, rect ?? [0, 0, 0, 0]);
        const { width, height } = boxOfRect(traced);
        if (width < LEAST_MARQUEE && height < LEAST_MARQUEE) return select([]);
        const hit = placed.filter(({ edit, box }) => !edit.deleted && intersect(rectOfBox(box), traced));
        const before = isAdding(event) ? selected() : [];
        select([...new Set([...before, ...hit.flatMap(({ object }) => groupOf(page, object.key))])]);
      },
    });
  }

  function openMenu(event: MouseEvent) {
    const pressed = placedAt(event);
    event.stopPropagation();
    if (!pressed) return;
    event.preventDefault();
    const { key } = pressed.object;
    if (!selected().includes(key)) select(withGroup(key));
    setMenu({ x: event.clientX, y: event.clientY, key });
  }

  function takeKey(event: KeyboardEvent) {
    const focused = placedAt(event);
    if (!focused) return;
    const isTaken = takeObjectKey(app, frame, event, focused, {
      chosen: selected().includes(focused.object.key) ? present : [focused],
      keys: selected(),
      toggle: () => toggle(focused.object.key),
    });
    if (isTaken) event.preventDefault();
  }

  const pressedFor = menu && placed.find(({ object }) => object.key === menu.key);
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: its frames can be reached with the keyboard */}
      <div
        ref={layer}
        className="page-objects"
        onPointerDown={press}
        // The text below would be selected.
        onMouseDown={event => {
          event.preventDefault();
          clearSelection();
          if (event.target instanceof Element)
            event.target.closest<HTMLElement>('.page-object')?.focus({ preventScroll: true, focusVisible: false });
        }}
        // The page below would be selected.
        onClick={event => event.stopPropagation()}
        onDoubleClick={event => {
          const pressed = placedAt(event);
          if (pressed?.edit.deleted) restoreObject(app, page.id, pressed.object);
        }}
        onContextMenu={openMenu}
        onKeyDown={takeKey}
      >
        <ObjectFrames placed={placed} isChosen={isChosen} groups={page.objectGroups} />
        {present.length === 1 && chosen.length === 1 && present[0] && <ObjectHandles {...present[0]} />}
        {marquee && <div className="page-objects-marquee" style={boxOfRect(transformRect(toLayer, marquee))} />}
      </div>
      {present.length > 0 && !menu && <ObjectBar frame={frame} present={present} />}
      {menu && pressedFor && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={objectMenu(app, page, pressedFor, present)}
          onClose={() => setMenu(null)}
        />
      )}
    </>
  );
}
