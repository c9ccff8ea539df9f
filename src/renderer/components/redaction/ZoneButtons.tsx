import { lazy, memo, Suspense, type SyntheticEvent, useState } from 'react';
import { transformRect } from '../../../core/geometry/geometry';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { documentState } from '../../state/document/document';
import { type EditUi, editUi } from '../../state/editUi';
import { blocked } from '../../state/frame/status';
import { useSlice } from '../../window/hooks';
import { ContextMenu } from '../kit/menus/Menu';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { markHint, zoneHint, zoneLabel } from './hints';
import { markMenu, zoneMenu } from './menus';

/** The preview measures text, which needs a library of its own. */
const CoverPreview = lazy(() => import('./CoverPreview'));

/** A zone of the page, or a mark of another program, by its place in the page's list. */
export type Pointed = { zone: number } | { mark: number };

function pointedBy({ target }: SyntheticEvent): Pointed | null {
  const { zone, mark } = (target instanceof Element && target.closest<HTMLElement>('.redaction-zone')?.dataset) || {};
  return zone ? { zone: Number(zone) } : mark ? { mark: Number(mark) } : null;
}

/** Gives the zones and marks of a page to the pointer and to the keyboard. */
export function ZoneButtons(frame: PageFrame) {
  const { page } = frame;
  const edit = useSlice(editUi);
  const extras = useSlice(documentState, ({ extras }) => extras);
  const isBusy = useSlice(blocked);
  const [hovered, setHovered] = useState<Pointed | null>(null);
  const [menu, setMenu] = useState<{ x: number; y: number; of: Pointed } | null>(null);

  function select(event: SyntheticEvent) {
    const pointed = pointedBy(event);
    if (pointed && 'zone' in pointed) edit.select({ pageId: page.id, redactionIndex: pointed.zone });
    return pointed;
  }
  return (
    <>
      {hovered && (
        <Suspense>
          <CoverPreview {...frame} extras={extras} of={hovered} />
        </Suspense>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: its buttons have the keys */}
      <div
        className="redaction-zones"
        onPointerOver={event => setHovered(pointedBy(event))}
        onPointerLeave={() => setHovered(null)}
        // By a press as well as by Tab.
        onFocus={select}
        onClick={event => {
          // The page below would be selected.
          event.stopPropagation();
          select(event);
        }}
        onContextMenu={event => {
          const pointed = select(event);
          if (!pointed) return;
          event.preventDefault();
          event.stopPropagation();
          setMenu({ x: event.clientX, y: event.clientY, of: pointed });
        }}
      >
        <Buttons {...frame} />
      </div>
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          onClose={() => setMenu(null)}
          items={menuOf(edit, page.id, menu.of, isBusy)}
        />
      )}
    </>
  );
}

const menuOf = (edit: EditUi, pageId: string, pointed: Pointed, isBusy: boolean) =>
  'zone' in pointed ? zoneMenu(edit, pageId, pointed.zone, isBusy) : markMenu(edit, pageId, pointed.mark, isBusy);

/** Hundreds of them are not drawn again because the pointer is on one. */
const Buttons = memo(({ page, toLayer }: PageFrame) => {
  const { redactions, foreignRedactions = [] } = page;
  return (
    <>
      {foreignRedactions.flatMap((mark, index) =>
        mark.rects.map(rect => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: a mark is known by its place
            key={`${index} ${rect}`}
            type="button"
            className="redaction-zone"
            data-mark={index}
            title={markHint(mark)}
            style={boxOfRect(transformRect(toLayer, rect))}
          />
        )),
      )}
      {redactions.map((rect, index) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: a zone is known by its place
          key={`${index} ${rect}`}
          type="button"
          className="redaction-zone"
          data-zone={index}
          title={zoneHint(page.redactionNotes?.[index])}
          aria-label={zoneLabel(page.redactionTexts?.[index])}
          style={boxOfRect(transformRect(toLayer, rect))}
        />
      ))}
    </>
  );
});
