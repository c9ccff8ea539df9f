import { expect, test } from 'vitest';
import { context, dict, pageWith } from '../../../../test/fixtures/textPages';
import { editContent } from '../../pageObjects/editContent';
import { annotations, appendAnnotations } from '../../pdf/annotations';
import { dictAt, numbersAt, textAt } from '../../pdf/objects';
import { type PDFDict, PDFString } from '../../pdf/pdflib';
import { textBlocks } from '../lines/textBlocks';
import { readPageText } from '../readPageText';

/** At size 10, each letter is 5 points wide. The link lies on "site web." */
test.each<[string, string, number | undefined, string, number[][]]>([
  ['Voir', 'Regarder', undefined, '160 698 205 708', []],
  ['site', 'guide', undefined, '140 698 190 708', []],
  [
    'le site web.',
    'le site web.',
    70,
    '100 686 160 708',
    [
      [140, 160],
      [100, 120],
    ],
  ],
  [' site web.', '', undefined, '', []],
])(
  '« %s » becomes « %s » within %s points, and the link stays on its words or goes with them',
  async (old, by, width, rect, quads) => {
    const page = pageWith('BT /F 10 Tf 100 700 Td (Voir le site web.) Tj ET');
    appendAnnotations(page, [context.register(dict({ Subtype: 'Link', Rect: [140, 698, 185, 708] }))]);
    const [{ key = '', runs = [], text = '', flowText = '' } = {}] = textBlocks(readPageText(page));
    const edit = { id: key, runs, original: text, text: flowText.replace(old, by), offset: [0, 0] as const, width };
    await editContent(page, { textEdits: [edit as never], objectEdits: [] }, { movesLinks: true });
    const [link] = annotations(page);
    expect(numbersAt(link?.dict, 'Rect')?.join(' ') ?? '').toBe(rect);
    const corners = numbersAt(link?.dict, 'QuadPoints') ?? [];
    expect(quads.map((_, at) => [corners[8 * at], corners[8 * at + 2]])).toEqual(quads);
    expect(corners.length).toBe(8 * quads.length);
  },
);

test.each<[string, string, number[], number[] | undefined, string]>([
  ['a raised number', '(Voir) Tj 4 Ts (1) Tj 0 Ts ( ici) Tj', [120, 702, 125, 712], undefined, '125 702 130 712'],
  [
    'the end of a line and the beginning of the next one',
    '(Voir le site) Tj 0 -12 Td (web de la ville) Tj',
    [100, 686, 160, 708],
    [140, 708, 160, 708, 140, 698, 160, 698, 100, 696, 115, 696, 100, 686, 115, 686],
    '100 686 165 708 145 165 100 115',
  ],
])('a link stays on %s', async (_, content, rect, quads, place) => {
  const page = pageWith(`BT /F 10 Tf 100 700 Td ${content} ET`);
  const entries = { Subtype: 'Link', Rect: rect, ...(quads && { QuadPoints: quads }) };
  appendAnnotations(page, [context.register(dict(entries))]);
  const [{ key = '', runs = [], text = '', flowText = '' } = {}] = textBlocks(readPageText(page));
  const edit = { id: key, runs, original: text, text: flowText.replace('Voir', 'Avoir'), offset: [0, 0] as const };
  await editContent(page, { textEdits: [edit as never], objectEdits: [] }, { movesLinks: true });
  const [link] = annotations(page);
  const corners = numbersAt(link?.dict, 'QuadPoints') ?? [];
  const ends = corners.filter((_, at) => at % 8 === 0 || at % 8 === 2);
  expect([...(numbersAt(link?.dict, 'Rect') ?? []), ...ends].map(number => Math.round(number ?? 0)).join(' ')).toBe(
    place,
  );
});

test.each([
  [
    'contact@ville.fr',
    'mairie@ville.fr',
    'mailto:contact@ville.fr?subject=Avis',
    'mailto:mairie@ville.fr?subject=Avis',
  ],
  ['contact@ville.fr', 'mon.contact@ville.fr', 'mailto:contact@ville.fr', 'mailto:mon.contact@ville.fr'],
  ['www.ville.fr', 'www.metropole.fr/avis', 'http://www.ville.fr/', 'http://www.metropole.fr/avis'],
  ['www.ville.fr', 'notre site', 'http://www.ville.fr/', 'http://www.ville.fr/'],
  ['www.ville.fr', 'www.metropole.fr', 'https://formulaires.ville.fr/', 'https://formulaires.ville.fr/'],
  // Another word is corrected.
  ['anne@ville.fr', 'anne@ville.fr', 'mailto:anne@ville.fr', 'mailto:anne@ville.fr', ';jean@ville.fr, merci'],
])('« %s » becomes « %s », and its link from %s leads to %s', async (old, by, url, corrected, rest = ', merci') => {
  const page = pageWith(`BT /F 10 Tf 100 700 Td (Voir ${old}${rest}) Tj ET`);
  const A = dict({ S: 'URI', URI: PDFString.of(url) });
  const Rect = [125, 698, 125 + 5 * old.length, 708];
  appendAnnotations(page, [context.register(dict({ Subtype: 'Link', Rect, A }))]);
  const [{ key = '', runs = [], text = '', flowText = '' } = {}] = textBlocks(readPageText(page));
  const edit = {
    id: key,
    runs,
    original: text,
    text: flowText.replace(old, by).replace('merci', 'svp'),
    offset: [0, 0] as const,
  };
  await editContent(page, { textEdits: [edit as never], objectEdits: [] }, { movesLinks: true });
  const [link] = annotations(page);
  expect(textAt(dictAt(link?.dict, 'A') as PDFDict, 'URI')).toBe(corrected);
});
