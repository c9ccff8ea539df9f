import { expect, test } from 'vitest';
import { context, dict, pageWith } from '../../../../test/fixtures/textPages';
import { editContent } from '../../pageObjects/editContent';
import { annotations, appendAnnotations } from '../../pdf/annotations';
import { numbersAt } from '../../pdf/objects';
import { readPageText } from '../readPageText';
import { textBlocks } from '../textBlocks';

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
