import { escapeXml } from '../../../shared/xml';
import { XML_HEADER } from '../../officePackages/officeXml';
import { WORD_NAMESPACES } from '../../officePackages/wordPackage';
import { windowsFontName } from '../pages/windowsLook';
import type { WordFormPage } from './wordFormPage';

const KINDS = { helvetica: 'swiss', times: 'roman', courier: 'modern' } as const;

/** What Word takes for a font that isn't installed: one of about the same widths. */
export function fontTableXml(pages: readonly WordFormPage[]): string {
  const runs = pages.flatMap(({ texts }) => texts).flatMap(({ lines }) => lines.flat());
  const fonts = Array.from(new Map(runs.map(({ font, family }) => [font, family])), ([font, family]) => {
    const other = windowsFontName('', family);
    return (
      `<w:font w:name="${escapeXml(font)}">${font === other ? '' : `<w:altName w:val="${other}"/>`}` +
      `<w:family w:val="${KINDS[family]}"/><w:pitch w:val="${family === 'courier' ? 'fixed' : 'variable'}"/></w:font>`
    );
  });
  return `${XML_HEADER}<w:fonts ${WORD_NAMESPACES}>${fonts.join('')}</w:fonts>`;
}
