import { escapeXml } from '../../../shared/xml';
import { toEmu } from '../../officePackages/officeUnits';
import type { DocxImage } from '../pages/exportPage';
import type { WordFile } from './wordFile';

/** In the middle, and no larger than the text: `room` is in points. */
export function imageXml(
  { rect: [x1, y1, x2, y2], file: picture, text }: DocxImage,
  file: WordFile,
  room: { width: number; height: number },
  startsPage: boolean,
) {
  const scale = Math.min(1, room.width / (x2 - x1), room.height / (y2 - y1));
  const size = [x2 - x1, y2 - y1].map(side => Math.max(1, toEmu(side * scale)));
  const [cx, cy] = size;
  const { id, relation } = file.addPicture(picture);
  // Lines lower than usual, as the text may have them, would cut off its top.
  const spacing = '<w:spacing w:line="240" w:lineRule="auto"/>';
  return (
    `<w:p><w:pPr>${startsPage ? '<w:pageBreakBefore/>' : ''}${spacing}<w:jc w:val="center"/></w:pPr><w:r><w:drawing>` +
    `<wp:inline distT="0" distB="0" distL="0" distR="0"><wp:extent cx="${cx}" cy="${cy}"/><wp:docPr id="${id}" name="Image ${id}"${text ? ` descr="${escapeXml(text)}"` : ''}/>` +
    '<a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:pic>' +
    `<pic:nvPicPr><pic:cNvPr id="${id}" name="Image ${id}"/><pic:cNvPicPr/></pic:nvPicPr>` +
    `<pic:blipFill><a:blip r:embed="${relation}"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill>` +
    `<pic:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></pic:spPr>` +
    '</pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>'
  );
}
