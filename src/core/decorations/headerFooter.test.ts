import { expect, onTestFinished, test } from 'vitest';
import { setCoreTranslator, speakAs } from '../i18n';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND, isEmptyHeaderFooter } from './headerFooter';

test('the default footer follows the language, and a copy keeps the one it was made in', () => {
  const copy = { ...DEFAULT_HEADER_FOOTER };
  setCoreTranslator(
    text => text.replace('sur', 'of'),
    () => 'fr-FR',
  );
  onTestFinished(() => speakAs(new Map(), 'fr-FR'));

  expect(DEFAULT_HEADER_FOOTER.footer.center).toBe('Page {page} of {pages}');
  expect(copy.footer.center).toBe('Page {page} sur {pages}');
});

test('settings are empty only when no band anywhere has a text', () => {
  const blank = { header: EMPTY_BAND, footer: { ...EMPTY_BAND, center: ' \t' } };
  const written = { ...blank, header: { ...EMPTY_BAND, right: 'Annexe' } };
  const settings = { ...DEFAULT_HEADER_FOOTER, ...blank, evenPages: null };

  expect(isEmptyHeaderFooter(settings)).toBe(true);
  expect(isEmptyHeaderFooter({ ...settings, firstPage: written })).toBe(false);
  expect(isEmptyHeaderFooter({ ...settings, sections: [{ ...blank, start: 2, evenPages: written }] })).toBe(false);
});
