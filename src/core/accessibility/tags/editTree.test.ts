import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { finishStructure } from '../structure/finishStructure';
import { applyTagEdit } from './applyTagEdit';
import { readTagTree } from './readTagTree';
import type { TagEdit, TagNode } from './tagTree';

/** As "Sect(P1:3 H1[2])": where the content lies, and how many objects there are. */
const written = (nodes: readonly TagNode[]): string =>
  nodes
    .map(({ role, content, objects, kids }) => {
      const own = [...content.map(({ page, mcid }) => `${page}:${mcid}`), ...(objects ? [`[${objects}]`] : [])];
      const inner = [...own, ...(kids.length ? [written(kids)] : [])].join(' ');
      return `${role}${inner && `(${inner})`}`;
    })
    .join(' ');

async function edited(root: string, edit: TagEdit, objects: Record<string, string> = {}) {
  const { doc } = await opened(handmade('A1 A2', { catalog: `/StructTreeRoot<<${root}>>`, ...objects }));
  finishStructure(doc);
  const before = written(readTagTree(doc).kids ?? []);
  const result = await applyTagEdit(doc, edit);
  finishStructure(doc);
  return { doc, before, after: written(readTagTree(doc).kids ?? []), ...result };
}

test.each<[string, TagEdit, string, object]>([
  ['after a later neighbour', { kind: 'move', from: [0, 0], toParent: [0], at: 2 }, 'x', {}],
])('a tag moves %s', async (_, edit, after, result) => {
  const root = '/K<</S/Sect/Pg @A1/K[<</S/H1/K 0>><</S/P/K 1>><</S/Div/Pg @A2/K[0<</S/P/K 1>>]>>]>>';
  const all = await edited(root, edit);
  expect(all).toMatchObject({ after, ...result });
});
