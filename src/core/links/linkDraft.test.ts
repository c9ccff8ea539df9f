import { describe, expect, test } from 'vitest';
import type { LinkTarget } from '../document/linkTarget';
import type { Rect } from '../geometry/geometry';
import { chosenTarget, draftOf, type TargetDraft, targetOfDraft } from './linkDraft';
import { fromStep, toStep } from './thenSteps';

const pages = ['p1', 'p2', 'p3'].map(id => ({ id }));
const pageBox = (): Rect => [0, 0, 600, 800];

test('a new link leads to the next page, and from the last one to itself', () => {
  expect([1, 3].map(page => draftOf({ pages, pageBox }, page, []).pageNumber)).toEqual([2, 3]);
});

describe('a link that is being edited', () => {
  const change = (initial: LinkTarget, changed: Partial<TargetDraft>) => {
    const context = { pages, pageBox, initial };
    const start = draftOf(context, 1, []);
    return chosenTarget({ ...start, ...changed }, start, context);
  };

  test.each<LinkTarget>([
    { kind: 'page', pageId: 'p2', top: 333 },
    { kind: 'page', pageId: 'gone', zoom: 'fit' },
    { kind: 'file', path: 'annexe.pdf' },
    { kind: 'form', action: { kind: 'reset', fields: ['a'], except: true } },
  ])('to %j leads there as long as that is not touched', initial => {
    expect(change(initial, {})).toBe(initial);
  });

  test('keeps its exact height when only its zoom is changed', () => {
    const initial = { kind: 'page', pageId: 'p2', top: 333 } as const;
    expect(change(initial, { zoom: 'width' })).toEqual({ ...initial, zoom: 'width' });
    expect(change(initial, { arrival: 0.5 })).toEqual({ ...initial, top: 400 });
    expect(change(initial, { zoom: 'fit' })).toEqual({ kind: 'page', pageId: 'p2', zoom: 'fit' });
  });
});

test.each<[Partial<TargetDraft>, LinkTarget | undefined]>([
  [{ kind: 'page', pageNumber: 4 }, undefined],
  [
    { kind: 'url', url: 'exemple.fr' },
    { kind: 'url', url: 'https://exemple.fr' },
  ],
  [{ kind: 'url', url: 'javascript:alert(1)' }, undefined],
  [{ kind: 'file', path: 'a.exe::$DATA' }, undefined],
  [
    { kind: 'file', path: ' a.docx ' },
    { kind: 'file', path: 'a.docx' },
  ],
  [
    { kind: 'file', path: 'a.pdf', filePage: 2 },
    { kind: 'file', path: 'a.pdf', page: 2 },
  ],
  [{ kind: 'attachment' }, undefined],
  [
    { kind: 'form', action: { kind: 'submit', url: 'mailto:', format: 'pdf', fields: [], includeEmpty: true } },
    undefined,
  ],
])('%j gives %j', (draft, target) => {
  const context = { pages, pageBox };
  expect(targetOfDraft({ ...draftOf(context, 1, []), ...draft }, context)).toEqual(target);
});

test.each<[LinkTarget, string]>([
  [{ kind: 'page', pageId: 'p3', top: 5 }, 'page 3'],
  [{ kind: 'page', pageId: 'gone' }, 'other '],
  [{ kind: 'attachment', name: 'a' }, 'other '],
])('the chained step %j stays whole until it is changed', (target, row) => {
  const step = toStep(target, pages);
  expect(`${step.kind} ${step.value}`).toBe(row);
  expect(fromStep(step, pages)).toBe(target);
});

test.each([
  ['page', '4'],
  ['page', '1.5'],
  ['url', 'file:///a'],
  ['command', 'constructor'],
  ['dest', ''],
] as const)('the step %s "%s" is incomplete', (kind, value) => {
  expect(fromStep({ kind, value }, pages)).toBeUndefined();
});
