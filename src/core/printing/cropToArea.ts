import { intersect, normalizeRect, type Rect } from '../geometry/geometry';
import { pointFromViewFraction } from '../geometry/viewGeometry';
import { t } from '../i18n';
import { cloneDirect } from '../pdf/cloneDirect';
import { setEntry } from '../pdf/objects';
import { pageRotation, setVisibleBox, visibleBox } from '../pdf/pageBoxes';
import { PDFPage } from '../pdf/pdflib';
import type { PrintArea } from './printLayout';

/** The page with only this part of it. The page itself stays as it is: the next layout may want another part. */
export function cropToArea({ node, ref, doc }: PDFPage, area: PrintArea): PDFPage {
  const box = visibleBox({ node });
  const wanted = area.kind === 'rect' ? area.rect : viewFractionToRect(box, pageRotation({ node }), area.rect);
  const part = intersect(normalizeRect(...wanted), box);
  if (!part || Math.min(part[2] - part[0], part[3] - part[1]) < 1)
    throw new Error(t('la zone à imprimer est hors de la page'));
  const cropped = PDFPage.of(cloneDirect(node, node.context), ref, doc);
  setEntry(cropped.node, 'MediaBox', part);
  setVisibleBox(cropped, part);
  return cropped;
}

/** The shares are those of the page as it is shown, from its upper left corner. */
export const viewFractionToRect = (box: Rect, rotation: number, [left, top, right, bottom]: Rect): Rect =>
  normalizeRect(
    ...pointFromViewFraction(left, top, box, rotation),
    ...pointFromViewFraction(right, bottom, box, rotation),
  );
