import { expect, test } from 'vitest';
import { withWholeNumbers } from './fromRight';
import { inReadingOrder, isPageFromRight, readsFromRight } from './readingOrder';

test.each([
  ['رقم 2026-0417 و', 'رقم >2026-0417 و'],
  ['الفترة 2020 – 2026', 'الفترة >2020 – 2026'],
  ['يوم 12/03/2026', 'يوم 12/03/2026'],
  ['من 1-2-3', 'من >1-2-3'],
  ['مبلغ 13 357,50 €', 'مبلغ 13\xa0357,50 €'],
  ['المادة 1 – الموضوع', 'المادة 1 – الموضوع'],
])('among Arabic letters, the numbers of « %s » stay in the order in which the page shows them', (text, expected) => {
  expect(withWholeNumbers(text).replaceAll('\u200e', '>')).toBe(expected);
});

test('a paragraph reads as most of its letters do, and not as the name with which it begins', () => {
  expect(
    ['Mme Dupont تمثل البلدية في هذه الاتفاقية', 'السيد Dupont représente la commune', '2026-0417'].map(readsFromRight),
  ).toEqual([true, false, false]);
});

test('a line of an Arabic page with more French words than others is read from the right', () => {
  const seen = [...`.)${[...'باريس'].reverse().join('')}( Services SARL`].map(text => ({ text }));
  const read = inReadingOrder(seen, 'right').map(({ text }) => text);
  expect(read.join('')).toBe('Services SARL (باريس).');
  const page = (...texts: string[]) => texts.map(text => ({ text }));
  expect(isPageFromRight(page('تدخل الاتفاقية حيز التنفيذ ابتداء من تاريخ التوقيع', 'Services (باريس)'))).toBe(true);
  expect(isPageFromRight(page('La convention entre en vigueur', 'السيد الإدريسي'))).toBe(false);
});
