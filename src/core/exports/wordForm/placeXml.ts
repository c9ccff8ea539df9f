import type { Size } from '../../geometry/geometry';
import { toEmu } from '../../officePackages/officeUnits';

/** On the page, from its corner at the top left. */
export interface PlaceOnPage extends Size {
  left: number;
  top: number;
}

export interface Floating {
  /** What Word calls it, as XML. */
  names: string;
  isBehind?: boolean;
  isLocked?: boolean;
}

const sizeXml = ({ width, height }: Size) => `cx="${Math.max(toEmu(width), 1)}" cy="${Math.max(toEmu(height), 1)}"`;

/** The outline of what is placed. */
export const rectangleXml = (size: Size) =>
  `<a:xfrm><a:off x="0" y="0"/><a:ext ${sizeXml(size)}/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>`;

/** Places something on the page, where nothing else gives way to it. Those with a higher `id` lie above the others. */
export function floatingXml(
  place: PlaceOnPage,
  id: number,
  { names, isBehind = false, isLocked = false }: Floating,
  graphic: { format: string; xml: string },
): string {
  const offset = (axis: 'H' | 'V', points: number) =>
    `<wp:position${axis} relativeFrom="page"><wp:posOffset>${toEmu(points)}</wp:posOffset></wp:position${axis}>`;
  return (
    `<w:drawing><wp:anchor distT="0" distB="0" distL="0" distR="0" simplePos="0" relativeHeight="${id}" ` +
    `behindDoc="${Number(isBehind)}" locked="${Number(isLocked)}" layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/>` +
    `${offset('H', place.left)}${offset('V', place.top)}<wp:extent ${sizeXml(place)}/><wp:wrapNone/>` +
    `<wp:docPr id="${id}" ${names}/><a:graphic><a:graphicData uri="${graphic.format}">${graphic.xml}</a:graphicData></a:graphic></wp:anchor></w:drawing>`
  );
}
