import { escapeXml } from '../../../shared/xml';
import { fontXml } from '../../officePackages/wordText';
import { frameXml } from './frameXml';
import type { FramedField } from './wordFormPage';

/** In points, of either side. */
const SMALLEST = 8;
/** Word takes no longer one. What tells fields apart stands at the end of theirs. */
const LONGEST_NAME = 64;

/** A field to be filled in with Word. */
export function fieldXml(field: FramedField, pageHeight: number, id: number): string {
  const [left, bottom, right, top] = field.rect;
  const isTick = typeof field.value === 'boolean';
  const control = isTick ? tickXml(field, field.value === true) : answerXml(field, String(field.value));
  return frameXml(
    {
      left,
      top: pageHeight - top,
      width: Math.max(right - left, SMALLEST),
      height: Math.max(top - bottom, SMALLEST),
    },
    id,
    `<w:p><w:pPr><w:spacing w:before="0" w:after="0"/>${isTick ? '<w:jc w:val="center"/>' : ''}</w:pPr>${control}</w:p>`,
    // As readers show answers.
    { inset: isTick ? 0 : 2, isCentred: !field.isMultiline },
  );
}

const TICKS = 'MS Gothic';
const [TICKED, EMPTY] = ['☒', '☐'];
const codeOf = (character: string) => character.charCodeAt(0).toString(16);

const tickXml = (field: FramedField, isTicked: boolean) =>
  controlXml(
    field,
    `<w14:checkbox><w14:checked w14:val="${Number(isTicked)}"/><w14:checkedState w14:val="${codeOf(TICKED)}" w14:font="${TICKS}"/>` +
      `<w14:uncheckedState w14:val="${codeOf(EMPTY)}" w14:font="${TICKS}"/></w14:checkbox>`,
    fontXml(TICKS),
    isTicked ? TICKED : EMPTY,
  );

/** Something has to be there to click at, but no more than has room. */
function placeholder({ rect: [left, , right], size }: FramedField) {
  const most = Math.floor((right - left) / (size * SPACE)) - 1;
  return '\xa0'.repeat(Math.min(Math.max(most, 1), 8));
}
/** How wide one is, in shares of the text size. */
const SPACE = 0.28;

const answerXml = (field: FramedField, value: string) =>
  controlXml(
    field,
    `${value ? '' : '<w:showingPlcHdr/>'}<w:text${field.isMultiline ? ' w:multiLine="1"' : ''}/>`,
    fontXml('Arial'),
    value || placeholder(field),
  );

function controlXml({ name, size }: FramedField, kind: string, look: string, text: string) {
  const title = escapeXml(name.slice(-LONGEST_NAME));
  const lines = text.split('\n').map(line => `<w:t xml:space="preserve">${escapeXml(line)}</w:t>`);
  return (
    `<w:sdt><w:sdtPr><w:alias w:val="${title}"/><w:tag w:val="${title}"/>${kind}</w:sdtPr><w:sdtContent>` +
    `<w:r><w:rPr>${look}<w:sz w:val="${Math.round(size * 2)}"/></w:rPr>${lines.join('<w:br/>')}</w:r></w:sdtContent></w:sdt>`
  );
}
