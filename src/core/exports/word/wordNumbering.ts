import { escapeXml } from '../../../shared/xml';
import { XML_HEADER } from '../../officePackages/officeXml';
import { WORD_NAMESPACES } from '../../officePackages/wordPackage';
import { bulletOf } from '../structure/itemNumbers';
import { BULLETS } from './paragraphXml';
import type { NumberedList } from './wordFile';

const LEVELS = [0, 1, 2, 3, 4, 5, 6, 7, 8];

export function numberingXml(lists: readonly NumberedList[]): string {
  const bullets = definition(0, level => levelXml(level, 1, 'bullet', bulletOf(level)));
  // Lists that shared a definition would count on from each other.
  const numbered = lists.map(({ number, level: own, label, count }) =>
    definition(number, level => {
      if (level !== own) return levelXml(level, 1, 'decimal', `%${level + 1}.`);
      if (!count) return levelXml(level, 1, 'decimal', label);
      const { before, after, format } = count;
      return levelXml(level, count.number, format, `${before}%${level + 1}${after}`);
    }),
  );
  const numbers = [{ number: BULLETS, definition: 0 }, ...lists.map(({ number }) => ({ number, definition: number }))];
  return (
    `${XML_HEADER}<w:numbering ${WORD_NAMESPACES}>${bullets}${numbered.join('')}` +
    `${numbers.map(({ number, definition }) => `<w:num w:numId="${number}"><w:abstractNumId w:val="${definition}"/></w:num>`).join('')}</w:numbering>`
  );
}

const definition = (id: number, levelOf: (level: number) => string) =>
  `<w:abstractNum w:abstractNumId="${id}"><w:multiLevelType w:val="hybridMultilevel"/>${LEVELS.map(levelOf).join('')}</w:abstractNum>`;

const levelXml = (level: number, start: number, format: string, text: string) =>
  `<w:lvl w:ilvl="${level}"><w:start w:val="${start}"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${escapeXml(text)}"/>` +
  `<w:lvlJc w:val="left"/><w:pPr><w:ind w:left="${720 + 360 * level}" w:hanging="360"/></w:pPr></w:lvl>`;
