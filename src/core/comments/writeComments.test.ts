import { describe, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { dejaVuSans } from '../../../test/fixtures/fonts';
import { handmade } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { createBinaries } from '../document/binaries';
import type { PageRef } from '../document/pageRef';
import type { Annotation, AnnotationHistoryEntry, AnnotationReply } from './annotation';
import { readPageComments } from './readComments';

const mark = (entries: string) => `<</Type/Annot/F 4/C[1 1 0]${entries}>>`;
const note = (entries: string) => mark(`/Subtype/Text/Rect[0 0 20 20]${entries}`);

/** What colleagues have written with other programs. */
const discussed = handmade('A', {
  A: '/Annots[@mark @window @answer @nested @state @box @plain]/StructParents 0',
  mark: mark(`/Subtype/Highlight/Rect[10 10 100 30]/QuadPoints[10 12 99 30 11 10 100 28]/Contents(faux)/RC(<p>faux</p>)
    /T(Max)/Popup @window/AP<</N @look>>/StructParent 1`),
  window: '<</Subtype/Popup/Rect[0 0 9 9]/Parent @mark/Contents(fenetre)>>',
  answer: note('/IRT @mark/Contents(non)/CreationDate(D:20240101)'),
  nested: note('/IRT @answer/Contents(si)/CreationDate(D:20240102)'),
  state: note('/IRT @mark/State(Accepted)/StateModel(Review)/M(D:20240103)'),
  box: mark('/Subtype/Square/Rect[10 50 60 90]/BS<</W 2>>/AP<</N @look>>'),
  plain: note('/Contents(seule)'),
  look: '<</Subtype/Form/BBox[0 0 90 20]>> stream 0 0 90 20 re f %as another program draws it',
  catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @tags',
  tags: '<</Type/StructTreeRoot/K @tag/ParentTree<</Nums[1 @tag]>>>>',
  tag: '<</S/Annot/P @tags/Pg @A/K<</Type/OBJR/Obj @mark>>>>',
});

type Change = (comments: readonly Annotation[]) => readonly Annotation[];

/** A file with the comments of its first page as the viewer reads them. */
async function commented(pdf: Uint8Array) {
  const document = await opened(pdf);
  const binaries = createBinaries();
  const { comments, taken } = readPageComments(document.doc.getPage(0), binaries);
  const page = (change: Change = all => all): PageRef =>
    document.page(0, { annotations: change(comments), takenComments: taken });
  return { ...document, binaries, comments, page };
}

const DATE = '2024-05-06T07:08:09.000Z';
const [MARK, BOX, PLAIN] = [0, 1, 2];

/** As the program changes one. */
const changing =
  (index: number, action: AnnotationHistoryEntry['action'], change: (comment: Annotation) => object): Change =>
  comments =>
    comments.map((comment, at) => {
      const history = [{ date: DATE, author: 'Anne', action }];
      return at === index ? ({ ...comment, modified: DATE, history, ...change(comment) } as Annotation) : comment;
    });
const reply = { id: 'r', author: 'Anne', created: DATE, modified: DATE, contents: 'ok' };

describe('of what colleagues have written', () => {
  async function saved(change: Change) {
    const { page, save } = await commented(discussed);
    const { has, everything } = await save([page(change)]);
    return { before: pdfReaders(discussed).carries(), has, everything };
  }

  test.each<[string, Change, [from: string, to: string][]]>([
    ['nothing without a change', all => all, []],
    [
      'the text',
      changing(MARK, 'text', () => ({ contents: 'juste' })),
      [
        ['u:faux', 'u:juste'],
        [' /RC u:<p>faux</p>', ''],
      ],
    ],
    [
      'the place, and its look goes with it',
      changing(MARK, 'moved', () => ({ quads: [[15, 30, 105, 50]] })),
      [
        ['[10 12 99 30 11 10 100 28]', '[15 32 104 50 16 30 105 48]'],
        ['[10 10 100 30]', '[15 30 105 50]'],
      ],
    ],
    ['the lock', changing(BOX, 'style', () => ({ locked: true })), [['/F 4 /Rect [10 50', '/F 132 /Rect [10 50']]],
    [
      'the text of an answer',
      changing(MARK, 'reply', ({ replies = [] }) => ({
        replies: replies.with(0, { ...replies[0], contents: 'oui', modified: DATE } as AnnotationReply),
      })),
      [['u:non', 'u:oui']],
    ],
    ['only our own entry: a tick', changing(PLAIN, 'marked', () => ({ marked: true })), []],
  ])('a change touches %s', async (_, change, replacements) => {
    const { before, has } = await saved(change);
    const ours = / \/OPdfData u:\{.*\}(?= \/)| \/M u:D:20240506070809Z/g;
    const expected = replacements.reduce((text, [from, to]) => text.replace(from, to), before.comments.join('\n'));
    expect(has.comments.join('\n').replace(ours, '')).toBe(expected);
    expect(has.tags).toHaveLength(1);
  });

  test.each<[string, Change, string[]]>([
    [
      'an answer',
      changing(MARK, 'reply', ({ replies = [] }) => ({ replies: [...replies, reply] })),
      ['u:ok', '/RT /R'],
    ],
    [
      'a state',
      changing(MARK, 'state', () => ({ review: { state: 'rejected', author: 'Anne', modified: DATE } })),
      ['/State u:Rejected', 'u:Anne a défini l’état : Refusé'],
    ],
    ['a comment', all => [...all, { ...all[PLAIN], id: 'n', origin: undefined } as Annotation], ['/NM u:n', 'seule']],
  ])('%s adds one note at the end, and touches none of the others', async (_, change, words) => {
    const { before, has } = await saved(change);
    expect(has.comments.slice(0, -1)).toEqual(before.comments);
    for (const word of words) expect(has.comments.at(-1)).toContain(word);
  });

  test.each<[string, Change, string]>([
    ['a comment goes with its thread, its window and its tag', comments => comments.slice(1), 'faux fenetre non si'],
    [
      'an answer goes, and what answered it stays',
      changing(MARK, 'reply', ({ replies = [] }) => ({ replies: replies.slice(1) })),
      'non',
    ],
  ])('%s', async (_, change, gone) => {
    const { before, has, everything } = await saved(change);
    const texts = (lines: string[]) => lines.map(line => /\/Contents u:(\S+)/.exec(line)?.[1]);
    expect(
      texts(before.comments)
        .filter(text => !texts(has.comments).includes(text))
        .join(' '),
    ).toBe(gone);
    expect(everything()).not.toContain(`(${gone.split(' ')[0]})`);
  });
});
