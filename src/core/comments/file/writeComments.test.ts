/*
 * Saves PDF files whose comments have been changed and compares the annotations found in the
 * result with those of the source, so that an edit is seen to touch its own entries and nothing
 * else. A test opens a small file built in memory, passes the comments of its first page through a
 * change, hands the changed page to `save`, and looks at the lines that the PDF readers report or
 * opens the saved bytes again. The later tests start from comments built here instead, for
 * pictures, attached files and letters that need a font. The tests share constants and fixtures
 * but no open document; the font source is global and has to be put back.
 */
import { describe, expect, onTestFinished, test } from 'vitest';
import { opened } from '../../../../test/built';
import { replacement } from '../../../../test/fixtures/comments';
import { dejaVuSans } from '../../../../test/fixtures/fonts';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { pngFile } from '../../pdf/pngFile';
import { setFontSource } from '../../systemFonts/systemFonts';
import type { Annotation, AnnotationHistoryEntry, AnnotationReply, ReviewState } from '../annotation';
import { binariesOf } from './binariesOf';

/**
 * The 4 in /F is the print flag alone. Locking adds 128, which is why the lock case below expects
 * 132.
 */
const mark = (entries: string) => `<</Type/Annot/F 4/C[1 1 0]${entries}>>`;
/**
 * These notes have neither /NM nor a private copy, as in a file that the editor has not yet
 * written to. Their ids are therefore computed from the entries, and /Contents and the dates tell
 * them apart, since all share one /Rect.
 */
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

/**
 * Gets the comments as read and gives the list that the page shall have. One left out is deleted,
 * one without `origin` is written as new, and one that keeps it is compared with what was read.
 */
type Change = (comments: readonly Annotation[]) => readonly Annotation[];

/** A file with the comments of its first page as the viewer reads them. */
async function commented(pdf: Uint8Array) {
  const { page, ...document } = await opened(pdf);
  const comments = page(0).annotations;
  // Each call starts from the comments as they were read, so changes do not add up from call to
  // call. Without an argument the page keeps all its comments.
  return { ...document, comments, page: (change: Change = all => all) => page(0, { annotations: change(comments) }) };
}

/**
 * It reaches /M as D:20240506070809Z, which a pattern below cuts out literally: the two have to be
 * changed together.
 */
const DATE = '2024-05-06T07:08:09.000Z';
/**
 * Seven annotations give three comments: the window is no comment, and the two answers and the
 * state become part of the thread of the highlight.
 */
const [MARK, BOX, PLAIN] = [0, 1, 2];

/** As the program changes one. */
const changing =
  (index: number, action: AnnotationHistoryEntry['action'], change: (comment: Annotation) => object): Change =>
  comments =>
    comments.map((comment, at) => {
      const history = [{ date: DATE, author: 'Anne', action }];
      // `change` is spread last, so it can replace the history or the date set here. Without that,
      // the history becomes the single new entry, whatever the comment had before.
      return at === index ? ({ ...comment, modified: DATE, history, ...change(comment) } as Annotation) : comment;
    });
const reply = { id: 'r', author: 'Anne', created: DATE, modified: DATE, contents: 'ok' };
/**
 * Every comment made from it gives its own id and kind; the contents "ok" stay unless replaced,
 * and the test of damaged files looks for them.
 */
const base = { ...reply, color: [0, 0, 0], opacity: 1 } as const;

describe('of what colleagues have written', () => {
  async function saved(change: Change) {
    const { page, save } = await commented(discussed);
    const { has, everything } = await save([page(change)]);
    // `before` is taken from the source bytes and not from an unchanged save, so that anything a
    // save alters by itself shows up too.
    return { before: pdfReaders(discussed).carries(), has, everything };
  }

  // The third column lists what may differ in the reported text, old and new. For the move, the
  // frame goes from [10 10 100 30] to [15 30 105 50], that is by 5 and 20. Each corner in
  // /QuadPoints has to shift by the same, 10 12 to 15 32, which keeps the slant of the quad
  // instead of replacing it with an upright box.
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
    // The private copy and the new date are expected with any edit, so they are cut out before
    // comparing. A dot matches no line break, so the greedy part stays within the line of one
    // annotation.
    const ours = / \/OPdfData u:\{.*\}(?= \/)| \/M u:D:20240506070809Z/g;
    // Each pair replaces the first match only, hence the lock case names /Rect as well, to hit the
    // square and not an earlier /F 4.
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
    // An answer or a state alters only dates and history of the comment itself. As the highlight
    // has no private copy, `rewriteComment` then returns early, and its line must stay equal to
    // the letter.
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
    // Reads single words, which is why the texts of the fixture have no spaces. The state has no
    // /Contents and gives undefined, but so does the square, which remains: it is not counted as
    // gone.
    const texts = (lines: string[]) => lines.map(line => /\/Contents u:(\S+)/.exec(line)?.[1]);
    expect(
      texts(before.comments)
        .filter(text => !texts(has.comments).includes(text))
        .join(' '),
    ).toBe(gone);
    // Missing from the list of annotations is not enough: the first text must not linger in the
    // file as an orphaned object either.
    expect(everything()).not.toContain(`(${gone.split(' ')[0]})`);
  });
});

// With /M but no /CreationDate, the old /M is the only trace of when the comment was made. It has
// to be saved as the creation date before the change overwrites it.
test('one that has a single date was written then, whenever it is changed', async () => {
  const { page, save } = await commented(
    handmade('A', { A: '/Annots[@plain]', plain: note('/Contents(seule)/M(D:20240101000000Z)') }),
  );
  const { has } = await save([page(changing(0, 'text', () => ({ contents: 'changée' })))]);
  expect(has.comments[0]).toContain('/CreationDate u:D:20240101000000Z');
});

describe('of a proposed replacement', () => {
  const [NEW, STRUCK] = [0, 1];

  async function saved(change: Change) {
    const { page, save } = await commented(replacement);
    const { has, bytes } = await save([page(change)]);
    return { before: pdfReaders(replacement).carries().comments, after: has.comments, again: await commented(bytes) };
  }

  test('the new word alone is written when it changes', async () => {
    const { before, after } = await saved(changing(NEW, 'text', () => ({ contents: 'ancien' })));
    expect(after.slice(1)).toEqual(before.slice(1));
    expect(after[0]).toContain('u:ancien');
    expect((await saved(all => all)).after).toEqual(before);
  });

  test('an answer to the struck one is read with the new one, as every reader does', async () => {
    // The answer is given to the second comment but comes back on the first, behind the "oui" that
    // was already there, because the two form a group.
    const { again } = await saved(changing(STRUCK, 'reply', () => ({ replies: [reply] })));
    expect(again.comments).toMatchObject([
      { replies: [{ contents: 'oui' }, { contents: 'ok' }] },
      { kind: 'strikeout' },
    ]);
  });

  test('a state set on the struck one outlasts later changes of that one', async () => {
    const review = { state: 'accepted', author: 'Anne', modified: DATE } as const;
    const state = { date: DATE, author: 'Anne', action: 'state', state: 'accepted' } as const;
    // `marked` makes this more than a state, so the struck comment gets a private copy whose
    // history holds the state. After reading, the review belongs to the new word, and the later
    // recolouring must not take the state for a removed one.
    const set = changing(STRUCK, 'state', () => ({ review, history: [state], marked: true }));
    const { page, save } = (await saved(set)).again;
    const recolour = changing(STRUCK, 'style', ({ history }) => ({ history, color: [1, 0, 0] }));
    const { bytes } = await save([page(recolour)]);
    expect((await commented(bytes)).comments[NEW]).toMatchObject({ review });
  });

  test('the struck one stands alone when the new one has left the page', async () => {
    const { before, after } = await saved(all => all.slice(STRUCK));
    // Without its partner, the struck one has to lose /IRT and /RT, which would lead to a deleted
    // annotation; the rest of its line stays.
    expect(after).toEqual([before[STRUCK]?.replace(/ \/(IRT|RT) \S+/g, '')]);
  });
});

test('a reader that goes by the latest state, or lists them all, is right, also after a further one', async () => {
  const set = (state: ReviewState, day: number) => ({
    review: { state, author: 'Max', modified: `2024-01-0${day}T00:00:00.000Z` },
    entry: { date: `2024-01-0${day}T00:00:00.000Z`, author: 'Max', action: 'state', state } as const,
  });
  const [first, second, third] = [set('accepted', 1), set('rejected', 2), set('completed', 3)];
  // Gives what follows the "c" in /NM together with the state, and drops annotations that set
  // none. The comment's own line has no /State and so vanishes.
  const states = (has: { comments: string[] }) =>
    has.comments.flatMap(line => / \/NM u:c(\S*) .*\/State u:(\w+)/.exec(line)?.slice(1).join(' ') ?? []);

  const { page, save } = await opened(handmade('A'));
  const note = { ...base, id: 'c', kind: 'note', at: [10, 90] } as const;
  const discussed = { ...note, review: second.review, history: [first.entry, second.entry] };
  const built = await save([page(0, { annotations: [discussed] })]);
  expect(states(built.has)).toEqual(['-etat-0 Accepted', '-etat Rejected']);

  const again = await commented(built.bytes);
  const further = again.page(([own]) => [
    { ...own, review: third.review, history: [...(own?.history ?? []), third.entry] } as Annotation,
  ]);
  const { has } = await again.save([further]);
  // The latest state has the id without a number and comes last. When a third is added, "Rejected"
  // moves from -etat to -etat-1, its place in the history, and "Completed" takes over the plain
  // id.
  expect(states(has)).toEqual(['-etat-0 Accepted', '-etat-1 Rejected', '-etat Completed']);
});

describe('pictures and files', () => {
  const logo = pngFile(2, 1, { bytes: Uint8Array.of(255, 0, 0, 0, 0, 255), count: 3 }, Uint8Array.of(255, 128));
  const stamp = (id: string, binary: string) =>
    ({
      ...base,
      id,
      kind: 'stamp',
      rect: [10, 10, 60, 40],
      rotation: 0,
      label: 'logo',
      image: { format: 'png', binary },
    }) as const;
  // Gives undefined, not 0, when there is none.
  const images = (pdf: string) => pdf.match(/\/Subtype \/Image/g)?.length;

  test('one that is on many pages, or that a comment of the file already has, is stored once', async () => {
    const { page, save } = await opened(handmade('A B'));
    const stamps = [0, 1].map(index => page(index, { annotations: [stamp(`s${index}`, 'logo')] }));
    const first = await save(stamps, {}, { binaries: new Map([['logo', logo]]) });
    // With its transparency.
    expect(images(first.everything())).toBe(2);

    const again = await commented(first.bytes);
    const copies = again.page(([own]) => [
      { ...own, id: 'copy', origin: undefined } as Annotation,
      stamp('new', 'chosen'),
    ]);
    // The copied stamp takes its picture from the open file, so only the newly chosen one has to
    // be supplied.
    expect([...binariesOf([copies])]).toEqual(['chosen']);
    // "chosen" has the same bytes as "logo", so the count stays at two although the name differs.
    const second = await again.save([copies, 1], {}, { binaries: new Map([['chosen', logo]]) });
    expect([images(second.everything()), second.lostBinaries]).toEqual([2, 0]);
  });

  test('a damaged one blocks no save: its comment goes on without it, and the save tells', async () => {
    const { page, save } = await opened(handmade('A'));
    const attachment = { name: 'Relevé été.txt', binary: 'gone', mime: 'text/plain', size: 1 };
    const note = { ...base, id: 'n', kind: 'note', at: [10, 90], attachment } as const;
    const annotations = [stamp('s', 'logo'), note];
    // Two kinds of loss at once: the picture is cut off after 40 bytes, and the attached file is
    // not in the map at all. Each counts once.
    const built = await save([page(0, { annotations })], {}, { binaries: new Map([['logo', logo.subarray(0, 40)]]) });
    expect(built.lostBinaries).toBe(2);
    const { comments } = await commented(built.bytes);
    expect(comments).toMatchObject([{ label: 'logo' }, { kind: 'note', contents: 'ok' }]);
  });
});

test('letters that no standard font has come from an installed one, or are written as the most similar ones', async () => {
  const { page, save } = await opened(handmade('A'));
  const text = { ...base, id: 't', kind: 'freetext', rect: [10, 10, 200, 40], rotation: 0, fontSize: 12 } as const;
  const annotations = [{ ...text, contents: 'Łódź ≤ 12\u202f500 €' }];

  // Has to run before a font source is set, as it shows the fallback: "Ł" is drawn as "L", which
  // is 4C in hexadecimal, while "≤" has no similar letter and is reported missing.
  const plain = await save([page(0, { annotations })]);
  const asked: unknown[] = [];
  setFontSource(null, async (...wanted) => {
    asked.push(wanted);
    return [{ bytes: dejaVuSans(), subset: true }];
  });
  onTestFinished(() => setFontSource(null));
  const full = await save([page(0, { annotations })]);
  // One request for the whole text, with just the letters that the standard font lacks: "ó" and
  // "€" are not among them.
  expect(asked).toEqual([['Łź≤', false, false]]);
  expect(full.fonts().join()).toContain('+DejaVuSans');
  expect(plain.everything()).toContain('<4C> Tj');
  expect([plain, full].map(({ missingLetters }) => [...missingLetters].join())).toEqual(['≤', '']);
  // Whatever the look has to substitute, /Contents keeps the text as typed.
  for (const { has } of [plain, full]) expect(has.comments.join()).toContain('/Contents u:Łódź ≤ 12\u202f500 €');
});
