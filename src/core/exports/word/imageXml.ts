import { escapeXml } from '../../../shared/xml';
import type { DocxImage } from '../pages/exportPage';
import type { ImagePlace } from '../structure/exportStructure';
import { extentXml, floatXml, outlineXml } from './floatXml';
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
  return (
    `<w:p><w:pPr>${properties}</w:pPr>${pictures}<w:r><w:drawing><wp:inline distT="0" distB="0" distL="0" distR="0">` +
    `${extentXml(image.rect, scale)}${pictureXml(image, file, scale)}</wp:inline></w:drawing></w:r></w:p>`
  );
}

/** A run with a picture beside the text or behind it. */
export const anchoredImageXml = (image: DocxImage, file: WordFile, pageHeight: number, place: ImagePlace) =>
  `<w:r>${floatXml({ rect: image.rect, pageHeight, place }, pictureXml(image, file, 1))}</w:r>`;

function pictureXml({ rect, file: picture, text }: DocxImage, file: WordFile, scale: number) {
  const { id, relation } = file.addPicture(picture);
  return (
    `<wp:docPr id="${id}" name="Image ${id}"${text ? ` descr="${escapeXml(text)}"` : ''}/>` +
    '<a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:pic>' +
    `<pic:nvPicPr><pic:cNvPr id="${id}" name="Image ${id}"/><pic:cNvPicPr/></pic:nvPicPr>` +
    `<pic:blipFill><a:blip r:embed="${relation}"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill>` +
    `<pic:spPr>${outlineXml(rect, scale)}</pic:spPr></pic:pic></a:graphicData></a:graphic>`
  );
}
