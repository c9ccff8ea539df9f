import { toEmu } from '../../officePackages/officeUnits';
import { floatingXml, type PlaceOnPage, rectangleXml } from './placeXml';

const SHAPE = 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape';

/**
 * Paragraphs in a text box without a look of its own. What Word calls a frame would do, too, but other programs let such
 * frames hide the background, and push each other aside.
 */
export function frameXml(
  place: PlaceOnPage,
  id: number,
  paragraphs: string,
  { inset = 0, isCentred = false } = {},
): string {
  const box = floatingXml(
    place,
    id,
    { names: `name="${id}"` },
    {
      format: SHAPE,
      xml:
        `<wps:wsp><wps:cNvSpPr txBox="1"/><wps:spPr>${rectangleXml(place)}<a:noFill/></wps:spPr>` +
        `<wps:txbx><w:txbxContent>${paragraphs}</w:txbxContent></wps:txbx>` +
        `<wps:bodyPr wrap="square" lIns="${toEmu(inset)}" tIns="0" rIns="0" bIns="0" anchor="${isCentred ? 'ctr' : 't'}">` +
        '<a:noAutofit/></wps:bodyPr></wps:wsp>',
    },
  );
  return `<w:r><mc:AlternateContent><mc:Choice Requires="wps">${box}</mc:Choice></mc:AlternateContent></w:r>`;
}
