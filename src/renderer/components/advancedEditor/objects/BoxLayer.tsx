import './objects.css';
import { useMemo } from 'react';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { nudgedBox } from '../../../../core/advancedEditor/additions/placeBox';
import { boxInHand, heldBox } from '../../../state/advancedEditor/boxInHand';
import { additions, editorUi } from '../../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { arrowMove } from '../../kit/pageLayers/arrowMove';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';
import { type PlacedThings, placedEvents } from '../../kit/placed/placedEvents';
import { placedKeys, selectFocused } from '../../kit/placed/placedKeys';
import { cellAt } from '../tables/cellAt';
import { BandZones } from './BandZones';
import { BoxFrame } from './BoxFrame';
import { BoxPicture } from './BoxPicture';
import { changeBox, removeBox } from './changeBoxes';
import { DrawingSurface } from './DrawingSurface';
import { displayFrame, geomOf } from './displayFrame';
import { dragBox } from './dragBox';
import { takeUp, useEarlierBoxes } from './earlierBoxes';
import { FlashingImage } from './FlashingImage';
import { LinkZones } from './LinkZones';
import { selectBox } from './selectBox';
import { TypedBoxText } from './TypedBoxText';
import { openBox } from './typeBox';
import { useBoxFocus } from './useBoxFocus';

/** What is selected, dragged and typed of the added boxes of a page. Its still layers draw them. */
export function BoxLayer({ frame }: { frame: PageFrame }) {
  const app = useAppWindow();
  const { page, scale } = frame;
  const all = useSlice(additions, ({ boxes }) => boxes);
  const earlier = useEarlierBoxes(frame);
  const boxes = useMemo(() => [...earlier, ...all.filter(box => box.page === page.id)], [all, earlier, page.id]);
  const chosen = useSlice(editorUi, ({ box }) => box);
  const held = useSlice(heldBox, box => (box?.page === page.id ? box : null));
  const typed = useSlice(boxInHand, ({ typed }) => (typed?.before.page === page.id ? typed : null));
  const drawing = useSlice(editorUi, ({ drawing }) => drawing);
  const layer = useBoxFocus(!typed && boxes.some(({ id }) => id === chosen) ? chosen : null);

  const find = (id: string | undefined) => boxes.find(box => box.id === id);
  const things: PlacedThings = {
    selected() {
      const { box } = app.get(editorUi);
      return box && find(box) ? [box] : [];
    },
    select(ids) {
      const box = find(ids.at(-1));
      if (box && earlier.includes(box)) takeUp(app, box, geomOf(frame));
      selectBox(app, box ?? null);
    },
    drag(press) {
      const { id, handle, press: pressed, layer } = press;
      // A table that is being typed may have higher rows by now.
      const box = held?.id === id ? held : find(id);
      // What is typed is opened where it was pressed, and dragged by its grips. No later event of the press ends it.
      if (!handle && (box?.kind === 'text' || box?.kind === 'table')) pressed.preventDefault();
      if (!handle && box?.kind === 'text') return openBox(app, id, { pressed });
      if (!handle && box?.kind === 'table')
        return openBox(app, id, { pressed, cell: cellAt(box, pixelIn(frame, layer, pressed), scale) });
      dragBox(app, frame, press);
    },
    open: id => openBox(app, id, { cell: [0, 0] }),
    openMenu() {},
  };
  const takeKey = placedKeys(things, {
    arrow: press => arrowMove(displayFrame(frame), press),
    move: (by, ids) => {
      for (const id of ids) changeBox(app, id, box => nudgedBox(box, by));
    },
    remove(ids) {
      for (const id of ids) removeBox(app, id);
    },
  });

  return (
    <>
      <LinkZones frame={frame} />
      <BandZones frame={frame} />
      <FlashingImage frame={frame} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: its boxes have the roles */}
      <div
        ref={layer}
        className="advanced-boxes"
        {...placedEvents(things)}
        onFocus={selectFocused(things)}
        onKeyDown={takeKey}
      >
        {held && <BoxPicture frame={frame} box={held} />}
        {boxes.map((box: ExtraBox) => (
          <BoxFrame
            key={box.id}
            box={held?.id === box.id ? held : box}
            scale={scale}
            isChosen={box.id === chosen}
            isTyped={box.id === typed?.before.id}
          />
        ))}
      </div>
      {typed && <TypedBoxText key={`${typed.before.id} ${typed.cell}`} frame={frame} typed={typed} />}
      {drawing && <DrawingSurface frame={frame} drawing={drawing} />}
    </>
  );
}
