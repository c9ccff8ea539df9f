import type { DocumentExtras, DocumentInfo } from '../document/extras';
import { templatesOf } from './headerFooter';
import { bandStyle, watermarkStyle } from './placeDecorations';

/** All that headers and watermarks write, but for numbers and dates, to look for fonts that have its letters. */
export function decorationTexts(
  { headerFooter, watermark }: Pick<DocumentExtras, 'headerFooter' | 'watermark'>,
  { title, author, subject }: DocumentInfo,
) {
  const items = watermark ? [watermark, ...(watermark.extra ?? [])].filter(({ kind }) => kind === 'text') : [];
  const texts = [
    ...items.map(item => ({ text: item.text, font: watermarkStyle(item) })),
    ...(headerFooter ? templatesOf(headerFooter).map(text => ({ text, font: bandStyle(headerFooter) })) : []),
  ];
  return texts.map(({ text, font }) => ({ text: `${text} ${title} ${author} ${subject}`, font }));
}
