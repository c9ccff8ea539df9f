import { escapeXml } from '../../../shared/xml';
import { toEmu } from '../../officePackages/officeUnits';
import type { DocxImage } from '../pages/exportPage';
import type { ImagePlace } from '../structure/exportStructure';
import { placeXml } from './paragraphXml';
import type { WordFile } from './wordFile';

interface ImageRoom {
  /** In points: no picture is larger. */
  room: { width: number; height: number };
  startsPage: boolean;
  place: ImagePlace;
  /** Others that have their place beside it. */
  pictures: string;
}

/** A line of its own. */
export function imageXml(image: DocxImage, file: WordFile, { room, startsPage, place, pictures }: ImageRoom) {
  const [x1, y1, x2, y2] = image.rect;
  const scale = Math.min(1, room.width / (x2 - x1), room.height / (y2 - y1));
  // Lines lower than usual, as the text may have them, would cut off its top.
  const properties = `${startsPage ? '<w:pageBreakBefore/>' : ''}${placeXml(place, 240)}`;
  const { extent, properties: described, graphic } = pictureXml(image, file, scale);
  return (
    `<w:p><w:pPr>${properties}</w:pPr>${pictures}<w:r><w:drawing>` +
    `<wp:inline distT="0" distB="0" distL="0" distR="0">${extent}${described}${graphic}</wp:inline></w:drawing></w:r></w:p>`
  );
}

/** A run with a picture beside the text or behind it. */
export function anchoredImageXml(image: DocxImage, file: WordFile, pageHeight: number, { text, below }: ImagePlace) {
  const [x1, , , y2] = image.rect;
  const { extent, properties, graphic } = pictureXml(image, file, 1);
  const at = (side: 'H' | 'V', points: number, from = 'page') =>
    `<wp:position${side} relativeFrom="${from}"><wp:posOffset>${toEmu(points)}</wp:posOffset></wp:position${side}>`;
  const height = below === undefined ? at('V', pageHeight - y2) : at('V', below, 'paragraph');
  return (
    `<w:r><w:drawing><wp:anchor distT="0" distB="0" distL="0" distR="0" simplePos="0" relativeHeight="1" behindDoc="${text === 'over' ? 1 : 0}" locked="0" layoutInCell="1" allowOverlap="1">` +
    `<wp:simplePos x="0" y="0"/>${at('H', x1)}${height}${extent}<wp:wrapNone/>${properties}${graphic}</wp:anchor></w:drawing></w:r>`
  );
}

function pictureXml({ rect: [x1, y1, x2, y2], file: picture, text }: DocxImage, file: WordFile, scale: number) {
  const [cx, cy] = [x2 - x1, y2 - y1].map(side => Math.max(1, toEmu(side * scale)));
  const { id, relation } = file.addPicture(picture);
  return {
    extent: `<wp:extent cx="${cx}" cy="${cy}"/>`,
    properties: `<wp:docPr id="${id}" name="Image ${id}"${text ? ` descr="${escapeXml(text)}"` : ''}/>`,
    graphic:
      '<a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:pic>' +
      `<pic:nvPicPr><pic:cNvPr id="${id}" name="Image ${id}"/><pic:cNvPicPr/></pic:nvPicPr>` +
      `<pic:blipFill><a:blip r:embed="${relation}"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill>` +
      `<pic:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></pic:spPr>` +
      '</pic:pic></a:graphicData></a:graphic>',
  };
}
