import type { Rect } from '../../geometry/geometry';
import { toEmu } from '../../officePackages/officeUnits';
import type { ImagePlace } from '../structure/exportStructure';

interface Floating {
  rect: Rect;
  pageHeight: number;
  place: ImagePlace;
}

/** A run with what has its place on the page or beside its paragraph. */
export function floatXml({ rect, pageHeight, place }: Floating, content: string): string {
  const { text, below, gap = 0 } = place;
  const at = (side: 'H' | 'V', points: number, from = 'page') =>
    `<wp:position${side} relativeFrom="${from}"><wp:posOffset>${toEmu(points)}</wp:posOffset></wp:position${side}>`;
  const height = below === undefined ? at('V', pageHeight - rect[3]) : at('V', below, 'paragraph');
  const sides = ['L', 'R'].map(side => ` dist${side}="${toEmu(gap)}"`).join('');
  const wrap = text === 'around' ? '<wp:wrapSquare wrapText="bothSides"/>' : '<wp:wrapNone/>';
  return (
    `<w:drawing><wp:anchor distT="0" distB="0"${sides} simplePos="0" relativeHeight="1" behindDoc="${text === 'over' ? 1 : 0}" locked="0" layoutInCell="1" allowOverlap="1">` +
    `<wp:simplePos x="0" y="0"/>${at('H', rect[0])}${height}${extentXml(rect, 1)}${wrap}${content}</wp:anchor></w:drawing>`
  );
}

export const extentXml = (rect: Rect, scale: number) => `<wp:extent ${sizeXml(rect, scale)}/>`;

/** The outline of a picture or a box. */
export const outlineXml = (rect: Rect, scale: number) =>
  `<a:xfrm><a:off x="0" y="0"/><a:ext ${sizeXml(rect, scale)}/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>`;

function sizeXml([x1, y1, x2, y2]: Rect, scale: number) {
  const [cx, cy] = [x2 - x1, y2 - y1].map(side => Math.max(1, toEmu(side * scale)));
  return `cx="${cx}" cy="${cy}"`;
}
