import { expect, test } from 'vitest';
import type { Annotation, Common } from './annotation';
import { applyFormat } from './applyFormat';
import type { CommentFormat } from './commentFormat';
import { changeProperties, propertiesOf } from './commentProperties';
import { formatOf } from './formatOf';

const common: Common = {
  id: 'a',
  author: 'Ada',
  created: '',
  modified: '',
  contents: 'Un texte',
  color: [0, 0, 0],
  opacity: 0.333,
};
const rect = [10, 10, 90, 40] as const;
const OF_KIND: { readonly [Kind in Annotation['kind']]?: Annotation } = {
  highlight: { ...common, kind: 'highlight', quads: [rect] },
  note: { ...common, kind: 'note', at: [0, 0] },
  freetext: { ...common, kind: 'freetext', rect, rotation: 0, fontSize: 12, text: { underline: true } },
  rectangle: { ...common, kind: 'rectangle', rect, width: 2, dash: 'dot', cloudy: 1 },
  line: { ...common, kind: 'line', from: [0, 0], to: [9, 9], width: 2 },
  cloud: {
    ...common,
    kind: 'cloud',
    points: [
      [0, 0],
      [9, 0],
      [9, 9],
    ],
    width: 2,
    intensity: 2,
  },
  callout: { ...common, kind: 'callout', rect, tip: [200, 9], rotation: 0, fontSize: 12, width: 1, knee: true },
};

test.each<[change: Partial<CommentFormat>, changed: string]>([
  [{ width: 3 }, 'rectangle line cloud callout'],
  [{ fill: [1, 0, 0] }, 'freetext rectangle cloud callout'],
  [{ opacity: undefined }, 'highlight note freetext rectangle line cloud callout'],
  [{ dash: 'solid' }, 'rectangle'],
  [{ noteIcon: 'Key' }, 'note'],
  [{ textBorder: { width: 1, color: [0, 0, 0] } }, 'freetext'],
  [{ cloudBorder: 0 }, 'rectangle'],
  [{ intensity: 1 }, 'cloud'],
  [{ lineEnd: 'circle' }, 'line'],
  [{ calloutKnee: false }, 'callout'],
  [{ textStyle: { underline: false } }, 'freetext'],
])('%o changes only those that have it, and its controls show it', (change, changed) => {
  const after = Object.values(OF_KIND).map(comment => applyFormat(comment, change));
  const different = after.filter(comment => comment !== OF_KIND[comment.kind]);
  expect(different.map(({ kind }) => kind).join(' ')).toBe(changed);
  for (const comment of different) expect(applyFormat(comment, formatOf(comment))).toBe(comment);
});

test('larger lines need a larger frame; what is switched off leaves no trace', () => {
  const [box] = [OF_KIND.freetext as Annotation & { kind: 'freetext' }];
  const high = applyFormat(box, { textStyle: { lineHeight: 2 } }) as typeof box;
  const plain = applyFormat(high, { textStyle: { lineHeight: undefined, strike: false } }) as typeof box;
  expect(high.rect[3] - high.rect[1]).toBeGreaterThan(plain.rect[3] - plain.rect[1]);
  expect(plain).not.toHaveProperty('text');
});

test('properties that were not touched change nothing, and what others have changed meanwhile stays', () => {
  const box = OF_KIND.freetext as Annotation;
  const before = propertiesOf(box);
  expect(changeProperties(box, before, { ...before })).toBe(box);

  const meanwhile = { ...box, marked: true, author: 'Bob' } as Annotation;
  const after = changeProperties(meanwhile, before, {
    ...before,
    subject: ' Prix ',
    locked: true,
    contents: 'Bien plus long que le cadre',
  });
  expect(after).toMatchObject({ marked: true, author: 'Bob', opacity: 0.333, subject: 'Prix', locked: true });
  expect((after as typeof box & { rect: number[] }).rect[2]).toBeGreaterThan(rect[2]);
  expect(
    changeProperties(after, propertiesOf(after), { ...propertiesOf(after), subject: '', locked: false, author: ' ' }),
  ).toEqual({
    ...after,
    subject: undefined,
    locked: undefined,
  });
});
