import { expect, test } from 'vitest';
import { toHex } from '../../pdf/strings';
import type { PageItem, ParagraphBlock } from '../structure/exportStructure';
import { linesToWpd } from './linesToWpd';
import { pagesToWpd } from './pagesToWpd';
import { wpdText } from './wpdText';

test.each([
  ['é€', 'c02901c0c04804c0'],
  ['·°—→', 'c00101c0c00e01c0c02204c0c01506c0'],
  ['a-b\u2011c', '61a962a963'],
  ['1\u202f234\xa0€', '31a0323334a0c04804c0'],
  ['φ', 'c02d08c0'],
  ['✔►', 'c02706c0c01b06c0'],
  // What it doesn't know loses its accents, or becomes a question mark.
  ['\u1ec7\u1e9e中', '653f3f'],
  ['a\x01\u200bb\tc\n', '616220630a'],
])('%j is written in the sets of WordPerfect', (text, bytes) => {
  expect(toHex(wpdText(text))).toBe(bytes);
});

test('a plain text is a frame, and the text', () => {
  const line = { text: 'Page', y: 700, size: 12, bold: false };
  const frame = `ff57504342000000010a000100000000fbff05003200${'00'.repeat(44)}`;
  expect(toHex(linesToWpd([[line]]))).toBe(`${frame}506167650a`);
});

/** The text of the document area, with the functions by their groups. Fails where one doesn't end as it began. */
function readWpd(file: Uint8Array): string {
  const view = new DataView(file.buffer);
  let text = '';
  for (let at = view.getUint32(4, true); at < file.length; ) {
    const code = file[at] as number;
    if (code < 0xc0) {
      text += code < 0x20 ? `<${code}>` : String.fromCharCode(code);
      at++;
    } else if (code < 0xd0) {
      const size = code === 0xc0 ? 4 : 3;
      expect(file[at + size - 1]).toBe(code);
      text += code === 0xc0 ? '?' : `${code === 0xc3 ? '+' : '-'}${file[at + 1]} `;
      at += size;
    } else {
      const length = view.getUint16(at + 2, true);
      const end = at + length + 4;
      expect([view.getUint16(end - 4, true), ...file.subarray(end - 2, end)]).toEqual([length, file[at + 1], code]);
      text += `[${code.toString(16)}.${file[at + 1]}]`;
      at = end;
    }
  }
  return text;
}

const block = (text: string, more: Partial<ParagraphBlock> = {}): ParagraphBlock => ({
  runs: [{ text, font: 'Arial' }],
  size: 12,
  bold: false,
  ...more,
});

test('the document keeps headers, lists, tables and looks', () => {
  const cell = (text: string) => ({ runs: [{ text, font: 'Arial', color: 'FFFFFF', bold: true }], size: 12, span: 1 });
  const items: PageItem[] = [
    { kind: 'text', paragraphs: [block('Titre', { size: 24 }), block('un', { role: 'ol', label: '1.' })] },
    {
      kind: 'table',
      table: { columns: 2, widths: [200, 200], padding: 5, rows: [{ header: true, cells: [cell('A'), cell('B')] }] },
    },
  ];
  const note = { mark: '*', runs: [{ text: 'Note', font: 'Arial' }], size: 12 };
  const sign = { text: '*', font: 'Arial', script: 'super' as const, note };
  const onNext: PageItem[] = [
    {
      kind: 'text',
      paragraphs: [block('deux', { role: 'ol', label: '2.' }), block('', { align: 'right', runs: [sign] })],
    },
  ];
  const page = { width: 595, height: 842, columns: [{ left: 57, right: 538 }], top: 780, bottom: 57 };
  const file = pagesToWpd({
    header: [{ parts: ['Rapport 2023, ', { field: 'page' }], size: 9 }],
    footer: [],
    firstPage: 1,
    headerPictures: [],
    headerTop: 36,
    footerBottom: 36,
    isKerned: false,
    pitch: 1.15,
    pages: [
      { ...page, items },
      { ...page, items: onNext },
    ],
  });
  // White text has no background here, and stays black: no change of colour.
  expect(readWpd(file)).toBe(
    [
      '[d5.0]+0 Titre-0 <10>',
      '[d1.1]1. [d1.1]un<10>',
      '[d2.11][dc.1][dc.0]+12 A-12 <10>[dc.0]+12 B-12 <10>[dc.2]',
      '<12>[d1.1]2. [d1.1]deux<10>[d0.6]+5 *-5 <10>',
      // The note ends the page.
      '[d0.6]+5 *-5  Note<10>',
    ].join(''),
  );

  expect(String.fromCharCode(...file)).toContain('Rapport 2023, \x02\n');
});
