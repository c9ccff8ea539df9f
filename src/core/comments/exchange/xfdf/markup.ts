// Words and numbers as XFDF files of comments have them (ISO 19444-1).
import { escapeXml } from '../../../../shared/xml';
import { formatNumber } from '../../../content/writeContent';

export const XFDF_NAMESPACE = 'http://ns.adobe.com/xfdf/';
/** For what XFDF has no word for. Other programs pass over it. */
export const OWN_NAMESPACE = 'urn:vexa-informatique:quorvin-pdf';

/** To a thousandth of a point. */
export const rounded = (value: number) => Math.round(value * 1000) / 1000;

export function numberList(numbers: readonly number[]): string {
  let list = '';
  for (const value of numbers) list += `${list && ','}${formatNumber(rounded(value))}`;
  return list;
}

/** As they stand in a tag; one that is undefined is left out. */
export function attributes(values: Readonly<Record<string, string | number | undefined>>): string {
  let text = '';
  for (const name in values) {
    const value = values[name];
    if (value === undefined) continue;
    text += ` ${name}="${typeof value === 'number' ? formatNumber(rounded(value)) : attributeText(value)}"`;
  }
  return text;
}

/** As such, a reader would take a line break for a space. */
const attributeText = (text: string) =>
  text.includes('\n') ? escapeXml(text).replaceAll('\n', '&#10;') : escapeXml(text);

/** `content` is markup. */
export const element = (name: string, attributes: string, content = '') =>
  content ? `<${name}${attributes}>${content}</${name}>` : `<${name}${attributes}/>`;

/** Nothing for an empty text. */
export const textElement = (name: string, text: string) => (text ? `<${name}>${escapeXml(text)}</${name}>` : '');
