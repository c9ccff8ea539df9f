import { escapeXml } from '../../shared/xml';

/** How text looks, as a style of Word tells it. */
export interface WordLook {
  font: string;
  /** In half points. */
  size: number;
  bold: boolean;
  italic: boolean;
  /** "auto" is black on white. */
  color: string;
  /** How far its letters stand apart, in twentieths of a point. */
  spacing?: number;
  /** Of a whole document: pairs of letters such as "Te" stand nearer to each other. */
  isKerned?: boolean;
  /** Of a whole document: in which its spelling is checked. */
  language?: string | undefined;
}

/** The look of a new document of Word. */
export const PLAIN_LOOK: WordLook = { font: 'Calibri', size: 22, bold: false, italic: false, color: 'auto' };

export function fontXml(font: string): string {
  const name = escapeXml(font);
  return `<w:rFonts w:ascii="${name}" w:hAnsi="${name}" w:eastAsia="${name}" w:cs="${name}"/>`;
}

/** The properties in which a text differs from its style. Their order is part of the format. */
export function lookXml(look: WordLook, style?: WordLook): string {
  // Arabic and Hebrew have a flag of their own.
  const flag = (name: string, value: boolean) =>
    [name, `${name}Cs`].map(name => (value ? `<w:${name}/>` : `<w:${name} w:val="0"/>`)).join('');
  return [
    look.font !== style?.font && fontXml(look.font),
    look.bold !== (style?.bold ?? false) && flag('b', look.bold),
    look.italic !== (style?.italic ?? false) && flag('i', look.italic),
    look.color !== (style?.color ?? 'auto') && `<w:color w:val="${look.color}"/>`,
    look.spacing !== style?.spacing && `<w:spacing w:val="${look.spacing ?? 0}"/>`,
    look.isKerned && !style && '<w:kern w:val="2"/>',
    look.size !== style?.size && `<w:sz w:val="${look.size}"/><w:szCs w:val="${look.size}"/>`,
    look.language && !style && `<w:lang w:val="${look.language}"/>`,
  ]
    .filter(Boolean)
    .join('');
}

/** The text of a run, in which tabs, line ends and soft hyphens are elements. */
export const runTextXml = (text: string) =>
  text
    .split(/([\t\n\u00ad])/)
    .map(part => BREAKS[part] ?? (part && `<w:t xml:space="preserve">${escapeXml(part)}</w:t>`))
    .join('');

const BREAKS: Readonly<Record<string, string>> = {
  '\t': '<w:tab/>',
  '\n': '<w:br/>',
  '\u00ad': '<w:softHyphen/>',
};
