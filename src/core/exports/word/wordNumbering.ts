import { XML_HEADER } from '../../officePackages/officeXml';
import { WORD_NAMESPACES } from '../../officePackages/wordPackage';
import { bulletOf } from '../structure/itemNumbers';
import { BULLETS } from './paragraphXml';
import type { NumberedList } from './wordFile';

const LEVELS = [0, 1, 2, 3, 4, 5, 6, 7, 8];

export function numberingXml(lists: readonly NumberedList[]): string {
  const definition = (id: number, format: string, textOf: (level: number) => string) => {
    const levels = LEVELS.map(
      level =>
        `<w:lvl w:ilvl="${level}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${textOf(level)}"/>` +
        `<w:lvlJc w:val="left"/><w:pPr><w:ind w:left="${720 + 360 * level}" w:hanging="360"/></w:pPr></w:lvl>`,
    );
    return `<w:abstractNum w:abstractNumId="${id}"><w:multiLevelType w:val="hybridMultilevel"/>${levels.join('')}</w:abstractNum>`;
  };
  const numbers = lists.map(
    ({ number, level, start }) =>
      `<w:num w:numId="${number}"><w:abstractNumId w:val="1"/>` +
      `<w:lvlOverride w:ilvl="${level}"><w:startOverride w:val="${start}"/></w:lvlOverride></w:num>`,
  );
  const bullets = definition(0, 'bullet', bulletOf);
  return (
    `${XML_HEADER}<w:numbering ${WORD_NAMESPACES}>${bullets}${definition(1, 'decimal', level => `%${level + 1}.`)}` +
    `<w:num w:numId="${BULLETS}"><w:abstractNumId w:val="0"/></w:num>${numbers.join('')}</w:numbering>`
  );
}
