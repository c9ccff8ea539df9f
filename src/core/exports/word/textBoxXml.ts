import { toEmu } from '../../officePackages/officeUnits';
import type { HexColor } from '../pages/exportPage';
import type { ImagePlace, TextBox } from '../structure/exportStructure';
import { floatXml, outlineXml } from './floatXml';

/** Of a frame, in points. */
const LINE = 1;
/** Pictures are counted from 1. */
const FIRST_ID = 100_000;

interface TextBoxPlace {
  pageHeight: number;
  place: ImagePlace;
  /** Which of the file's boxes it is. */
  number: number;
}

/** A run with a framed text, which is moved as a whole. */
export function textBoxXml(box: TextBox, content: string, { pageHeight, place, number }: TextBoxPlace): string {
  const { rect, padding, shade, border } = box;
  const id = FIRST_ID + number;
  const sides = ['l', 'r'].map(side => ` ${side}Ins="${toEmu(padding)}"`).join('');
  const line = border ? `<a:ln w="${toEmu(LINE)}">${fillXml(border)}</a:ln>` : '<a:ln><a:noFill/></a:ln>';
  const drawing = floatXml(
    { rect, pageHeight, place },
    `<wp:docPr id="${id}" name="Zone ${number}"/><a:graphic>` +
      '<a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp>' +
      `<wps:cNvSpPr txBox="1"/><wps:spPr>${outlineXml(rect, 1)}${shade ? fillXml(shade) : '<a:noFill/>'}${line}</wps:spPr>` +
      `<wps:txbx><w:txbxContent>${content}</w:txbxContent></wps:txbx>` +
      `<wps:bodyPr wrap="square"${sides} tIns="0" bIns="0" anchor="t"><a:noAutofit/></wps:bodyPr></wps:wsp></a:graphicData></a:graphic>`,
  );
  return `<w:r><mc:AlternateContent><mc:Choice Requires="wps">${drawing}</mc:Choice></mc:AlternateContent></w:r>`;
}

const fillXml = (color: HexColor) => `<a:solidFill><a:srgbClr val="${color}"/></a:solidFill>`;
