import type { PageRef } from '../../../../core/document/pageRef';
import {
  intersect,
  invertMatrix,
  multiplyMatrices,
  type Rect,
  transformRect,
} from '../../../../core/geometry/geometry';
import { displayTransform, totalRotation } from '../../../../core/geometry/pageSize';
import {
  changeZone,
  type RedactionStyle,
  redactWholePages,
  type Zone,
  zonesOf,
} from '../../../../core/redaction/zones';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { type SelectedZone, selectedZone } from '../../../state/redaction/redaction';
import { saveRedactionStyle } from '../../../state/redaction/redactionStyle';
import type { AppWindow } from '../../../window/appWindow';
import type { StyledZone } from './RedactionStyleDialog';
import type { RedactPagesChoice } from './RedactPagesDialog';

export const sizeOfPage = (app: AppWindow, page: PageRef) => sizeIn(app.get(sourceLookup)(page.sourceId), page);

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** What stays the same makes no step of undo. */
export function applyRedactionStyle(app: AppWindow, style: RedactionStyle, own: StyledZone | null) {
  saveRedactionStyle(style);
  if (!isSame(app.get(documentState).extras.redactionStyle, style))
    app.doc.updateExtras(extras => ({ ...extras, redactionStyle: style }));
  const selected = app.get(selectedZone);
  const zone = selected && zonesOf(selected.page)[selected.index];
  if (own && zone) {
    const changed = withOwn(zone, own);
    const { page, index } = selected;
    if (!isSame(changed, withOwn(zone, zone)))
      app.doc.update(pages => changeZone(pages, page.id, index, () => changed));
  }
  setStatus(app, t('Apparence des zones caviardées enregistrée (appliquée à l’enregistrement du document).'));
}

function withOwn(zone: Zone, { text, note, look }: Partial<StyledZone>): Zone {
  const [author = '', subject] = [note?.author.trim(), note?.subject?.trim() || undefined];
  const isNoted = zone.note || author || subject;
  return {
    ...zone,
    text: text?.trim() ?? '',
    note: isNoted ? compact({ author, created: zone.note?.created ?? '', subject }) : undefined,
    look: look ?? undefined,
  };
}

export function applyRedactPages(app: AppWindow, { pages: indexes, mode, text }: RedactPagesChoice) {
  const { pages } = app.get(documentState);
  const zone = mode === 'zone' ? app.get(selectedZone) : null;
  const boxes = new Map<string, Rect>();
  for (const index of indexes) {
    const page = pages[index];
    const size = page && sizeOfPage(app, page);
    if (!size || page.id === zone?.page.id) continue;
    const box = zone ? samePlace(app, zone, page) : size.view;
    if (box) boxes.set(page.id, box);
  }
  const { size } = boxes;
  const look = zone?.page.redactionLooks?.[zone.index];
  if (size) app.doc.update(pages => redactWholePages(pages, new Set(boxes.keys()), boxes, text.trim(), look));
  setStatus(
    app,
    zone
      ? t('Zone répétée sur {size} autre(s) page(s), marquée pour le caviardage.', { size })
      : t('{size} page(s) entière(s) marquée(s) pour le caviardage.', { size }),
  );
}

/**
 * The same rectangle on another page. Where that is turned otherwise, or too small for it, the place where the user
 * sees the zone; nothing when that is beside the page.
 */
function samePlace(app: AppWindow, { page: model, rect }: SelectedZone, page: PageRef) {
  const [from, to] = [sizeOfPage(app, model), sizeOfPage(app, page)];
  if (!from || !to) return null;
  const isTurnedAlike = totalRotation(from, model.rotation) === totalRotation(to, page.rotation);
  if (isTurnedAlike && String(intersect(rect, to.view)) === String(rect)) return rect;
  const toSeen = displayTransform(from, model.rotation, 1);
  const fromSeen = invertMatrix(displayTransform(to, page.rotation, 1));
  return intersect(transformRect(multiplyMatrices(toSeen, fromSeen), rect), to.view);
}
