import { afterEach, expect, test } from 'vitest';
import checker from '../../shared/texts/standards-checker.json';
import metadata from '../../shared/texts/standards-metadata.json';
import { speakAs } from '../i18n';
import type { CheckResult } from './checkResult';
import { accessibilityReportHtml } from './reportHtml';

afterEach(() => speakAs(new Map(), 'fr-FR'));

const results: CheckResult[] = [
  { id: 'title', category: 'Contenu des pages', label: 'Title', status: 'fail', detail: '<b> & "c"' },
  { id: 'lang', category: 'Document', label: 'Language', status: 'ok', detail: '' },
  { id: 'lists', category: 'Contenu des pages', label: 'Lists', status: 'ok', detail: '' },
];
const date = new Date('2026-03-05T09:07:00');

test('speaks the language of the user, and writes texts of the document as texts', () => {
  const rows = [...checker, ...metadata].map(([french = '', , german = '']): [string, string] => [french, german]);
  speakAs(new Map(rows), 'de-DE');
  const html = accessibilityReportHtml('<i>Plan', results, date);
  expect(html).toMatch(/<html lang="de">.*<title>Bericht zur Barrierefreiheit — &lt;i&gt;Plan<\/title>/s);
  expect(html).toContain('<strong>&lt;i&gt;Plan</strong> — geprüft am 5.3.2026 um 09:07 von Ostrel PDF.');
  expect(html).toContain('2 bestanden, 1 nicht bestanden, 0 zu beachten');
  expect(html).toMatch(/<tr class="fail"><td>Title<\/td><td>[^<]+<\/td><td>&lt;b&gt; &amp; /);
  expect(html.match(/<h2>/g)).toHaveLength(2);
  expect(html).not.toMatch(/vérifié|Contrôle|conforme/i);
});

test('has no table when nothing was checked', () => {
  const html = accessibilityReportHtml('Plan', [], date, 'Conformité');
  expect(html).toContain('<h1>Conformité</h1>');
  expect(html).toContain('0 conforme, 0 non conforme');
  expect(html).not.toContain('<table');
});
