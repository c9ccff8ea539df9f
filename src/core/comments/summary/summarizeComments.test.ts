import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import type { Annotation, Note } from '../annotation';
import { summarizeComments } from './summarizeComments';

/** At a local time; an empty one can't be read. */
const note = (author: string, time: string, contents: string, more: Partial<Note> = {}): Annotation => {
  const created = time && new Date(time).toISOString();
  const common = { id: contents, author, created, modified: created, color: [1, 0, 0], opacity: 1 } as const;
  return { ...common, kind: 'note', at: [50, 50], contents, ...more };
};

const attachment = { name: 'rapport.docx', binary: 'b', mime: '', size: 1 };
const pages = [
  {
    annotations: [
      note('Zoé', '2026-03-02T09:05', 'un\n\n  deux', {
        review: { state: 'accepted', author: ' ', modified: new Date('2026-03-04T08:00').toISOString() },
        replies: [{ id: 'r', author: '', created: '', modified: '', contents: 'trois \n quatre' }],
      }),
      note('émile ', '', 'sans date', { attachment }),
    ],
  },
  { annotations: [] },
  { annotations: [note('  ', '2026-03-02T08:00', '', { subject: 'Avis' })] },
];
const options = { title: 'Plan', generated: new Date('2026-05-06T07:08') };

test('a comment is told with its text, its state and the answers to it', () => {
  expect(summarizeComments(pages, { ...options, sortBy: 'page', attachmentNames: true }).text.split('\r\n')).toEqual([
    'Résumé des commentaires — Plan',
    '3 commentaire(s) — généré le 06/05/2026 07:08',
    '',
    '== Page 1 ==',
    '• Note — Zoé — 02/03/2026 09:05',
    '    un',
    '      deux',
    '    État : Accepté (04/03/2026 08:00)',
    '    ↳ Auteur inconnu,  : trois quatre',
    '• Fichier joint « rapport.docx » — émile',
    '    sans date',
    '',
    '== Page 3 ==',
    '• Avis — Auteur inconnu — 02/03/2026 08:00',
    '',
  ]);
});

test.each([
  [
    'author',
    [
      'Auteur inconnu: Avis — 02/03/2026 08:00 — page 3',
      'émile: Fichier joint — page 1',
      'Zoé: Note — 02/03/2026 09:05 — page 1',
    ],
  ],
  [
    'date',
    [
      'Date inconnue: Fichier joint — émile — page 1',
      '02/03/2026: Avis — Auteur inconnu — 08:00 — page 3',
      '02/03/2026: Note — Zoé — 09:05 — page 1',
    ],
  ],
  [
    'type',
    [
      'Avis: Avis — Auteur inconnu — 02/03/2026 08:00 — page 3',
      'Fichier joint: Fichier joint — émile — page 1',
      'Note: Note — Zoé — 02/03/2026 09:05 — page 1',
    ],
  ],
] as const)('sorted by %s, what the headings say stands nowhere else', (sortBy, lines) => {
  let heading = '';
  const told = summarizeComments(pages, { ...options, sortBy })
    .text.split('\r\n')
    .flatMap(line => {
      heading = /^== (.*) ==$/.exec(line)?.[1] ?? heading;
      return line.startsWith('• ') ? `${heading}: ${line.slice(2)}` : [];
    });
  expect(told).toEqual(lines);
});

test('the Word file says the same, whatever characters a comment has', async () => {
  const odd = { annotations: [note('<Zoé>', '', 'a\u0000b\u000b\ud800 & c')] };
  const summary = summarizeComments([...pages, odd], { ...options, sortBy: 'page' });
  const file = await summary.docx;
  expect(await summary.docx).toBe(file);
  const document = strFromU8(unzipSync(file)['word/document.xml'] as Uint8Array);
  const paragraphs = document.split('</w:p>').map(paragraph => paragraph.replace(/<[^>]*>\n?/g, ''));
  expect(paragraphs.slice(0, 5)).toEqual([
    'Résumé des commentaires — Plan',
    '4 commentaire(s) — généré le 06/05/2026 07:08',
    'Page 1',
    'Note — Zoé — 02/03/2026 09:05',
    'un',
  ]);
  expect(paragraphs.slice(-4, -1)).toEqual(['Page 4', 'Note — &lt;Zoé&gt;', 'ab &amp; c']);
});

test('a document without comments says so', async () => {
  const { text, docx } = summarizeComments([{ annotations: [] }], { ...options, sortBy: 'author' });
  expect(text.split('\r\n').slice(1)).toEqual([
    '0 commentaire(s) — généré le 06/05/2026 07:08',
    '',
    'Aucun commentaire dans ce document.',
  ]);
  expect(strFromU8(unzipSync(await docx)['word/document.xml'] as Uint8Array)).toContain(
    'Aucun commentaire dans ce document.',
  );
});
