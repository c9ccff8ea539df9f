// What was added to a page before the editor was opened can be changed there too: once it is selected, it is a box.
import { useMemo } from 'react';
import type { AddedObject } from '../../../../core/addedObjects/addedObject';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { arrivedBlock, arrivedObjects, gapBelow } from '../../../../core/advancedEditor/layout/arrivedTexts';
import { type PageGeom, toPageRect } from '../../../../core/advancedEditor/layout/boxObjects';
import { objectBox } from '../../../../core/advancedEditor/layout/objectBox';
import { onRowsOf } from '../../../../core/advancedEditor/layout/onRows';
import { tableBoxes } from '../../../../core/advancedEditor/layout/tableBoxes';
import { placesBefore } from '../../../../core/advancedEditor/layout/tablesInText';
import { changePage } from '../../../../core/document/pageList';
import { inflate, intersect } from '../../../../core/geometry/geometry';
import { FRAME_PADDING } from '../../../../core/textStyle/textStyle';
import { changeDraft } from '../../../state/advancedEditor/editorUi';
import { paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { noteCome } from '../layout/carryBoxes';
import { geomOf } from './displayFrame';

interface EarlierBox {
  box: ExtraBox;
  /** What the page has in its place. */
  parts: readonly AddedObject[];
}

export function earlierBoxes(objects: readonly AddedObject[], pageId: string, geom: PageGeom): EarlierBox[] {
  const tables = tableBoxes(objects, pageId, geom);
  const inTables = new Set(tables.flatMap(({ parts }) => parts));
  const others = objects.flatMap(object => {
    const box = inTables.has(object) ? undefined : objectBox(object, pageId, geom);
    return box ? { box, parts: [object] } : [];
  });
  return [...tables, ...others];
}

/** Where they are shown: they go with the text around them. */
export function useEarlierBoxes(frame: PageFrame): readonly ExtraBox[] {
  const { page, source, rotation } = frame;
  const own = useSlice(documentState, ({ pages }) => pages.find(({ id }) => id === page.id)?.objects);
  // biome-ignore lint/correctness/useExhaustiveDependencies: of the frame, only these count
  return useMemo(() => {
    const ids = new Set(own?.map(({ id }) => id));
    const shown = page.objects.filter(({ id }) => ids.has(id));
    return earlierBoxes(shown, page.id, geomOf(frame)).map(({ box }) => box);
  }, [own, page.objects, page.id, page.size, source, rotation]);
}

/** What takes the place of an earlier box, to be changed. By now the fonts are there in which its lines are measured. */
export function takenUp(
  app: AppWindow,
  { id, page, x, y }: ExtraBox,
  geom: PageGeom,
): { taken: ExtraBox; parts: ReadonlySet<AddedObject> } | undefined {
  const record = app.get(documentState).pages.find(one => one.id === page);
  const found = earlierBoxes(record?.objects ?? [], page, geom).find(({ box }) => box.id === id);
  if (!record || !found) return undefined;
  const zones = record.redactions.map(zone => [zone, zone] as const);
  const onRows = found.box.kind === 'table' && onRowsOf(found.box, record.annotations, zones, geom);
  const box = { ...found.box, x, y, ...onRows };
  const stood = toPageRect(geom, found.box.x, found.box.y, box.width, box.height);
  const before = app.get(documentState).beforeDraft?.pages.find(one => one.id === page) ?? record;
  const texts = paragraphsOf(app.get(readParagraphs), record) ?? [];
  const places = placesBefore(texts, { before: { edits: before.textEdits, boxes: new Map() } });
  const [arrived] = arrivedObjects({ objects: found.parts }, geom);
  // The frame of a text reaches below its last line, where the rest of its paragraph may stand.
  const place = arrived ? arrivedBlock(arrived, geom, 0).bbox : stood;
  const isFree = (box.kind === 'table' || !!arrived) && !places.some(other => intersect(inflate(other, -2), place));
  const others = arrivedObjects(record, geom).filter(other => other !== arrived);
  const around = [...places, ...others.map(other => arrivedBlock(other, geom, 0).bbox)];
  // It keeps its place among the others from the start: they may have pushed each other.
  const asText = arrived && {
    ...{ push: true as const, gap: gapBelow(arrived, around, geom) ?? 0 },
    // As high as its lines, from which the gap is measured.
    height: box.height - 2 * FRAME_PADDING,
  };
  const among = isFree && { isFree, ...(box.kind === 'table' && { stood }), ...asText };
  const taken = { ...box, ...among };
  if (isFree && asText) noteCome(taken, { ...found.box, height: taken.height }, geom);
  return { taken, parts: new Set(found.parts) };
}

export function takeUp(app: AppWindow, box: ExtraBox, geom: PageGeom) {
  const found = takenUp(app, box, geom);
  if (!found) return;
  const { taken, parts } = found;
  changeDraft(app, (pages, extras) => ({
    pages: changePage(pages, box.page, ({ objects }) => ({ objects: objects.filter(object => !parts.has(object)) })),
    additions: { ...extras, boxes: [...extras.boxes, taken] },
  }));
}
