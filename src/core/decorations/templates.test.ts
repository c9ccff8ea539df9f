import { expect, onTestFinished, test } from 'vitest';
import { speakAs } from '../i18n';
import { DEFAULT_HEADER_FOOTER, type HeaderFooterSettings } from './headerFooter';
import { formatTemplate, type TemplateContext, watermarkText } from './templates';

const CONTEXT: TemplateContext = { page: 3, pages: 10, date: new Date(2026, 10, 5, 9, 5), title: 'Bail' };
const SETTINGS: HeaderFooterSettings = {
  ...DEFAULT_HEADER_FOOTER,
  dateFormat: 'yyyy-mm-dd',
  batesMore: [{ prefix: '$&', start: 50, digits: 3 }],
};

test.each<[string, Partial<TemplateContext>, string]>([
  ['{title}, {page}/{pages} ({page})', {}, 'Bail, 3/10 (3)'],
  ['{date} {time} {created}', { created: new Date(2020, 0, 2) }, '2026-11-05 09:05 2020-01-02'],
  ['{author} : {subject}', { author: 'Anne', subject: 'Loyer' }, 'Anne : Loyer'],
  ['[{author}{subject}{created}]', {}, '[]'],
  ['{bates} {bates2}', {}, 'VEXA-000003 $&052'],
  ['{bates0} {bates1} {bates3} {Page}', {}, '{bates0} {bates1} {bates3} {Page}'],
  ['<{title}>', { title: "$& $$ $' $1" }, "<$& $$ $' $1>"],
  ['{title}', { title: '{page} {title} {bates}' }, '{page} {title} VEXA-000003'],
])('the header %j with %j reads %j', (template, values, expected) => {
  expect(formatTemplate(template, SETTINGS, { ...CONTEXT, ...values })).toBe(expected);
});

test('a watermark knows five tokens', () => {
  const text = watermarkText('{title} {page}/{pages} {date} {time} {author} {bates}', { ...CONTEXT, title: '$&' });
  expect(text).toBe('$& 3/10 05/11/2026 09:05 {author} {bates}');
});

test('the date of a watermark follows the language of the interface', () => {
  speakAs(new Map(), 'de-DE');
  onTestFinished(() => speakAs(new Map(), 'fr-FR'));
  expect(watermarkText('{date}', CONTEXT)).toBe('5.11.2026');
});
