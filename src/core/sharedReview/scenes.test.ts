import { describe, expect, test } from 'vitest';
import type { Annotation } from '../comments/annotation';
import { answered } from '../comments/answered';
import { withPartners } from '../comments/proposals';
import { statesOf } from '../comments/thread';
import type { Pages } from '../document/pageList';
import { movePages } from '../document/pageList';
import { type PageRef, pagesFromSource } from '../document/pageRef';
import { addAnnotation, removeAnnotation, replaceAnnotation } from '../opening/pageEdits';
import { createPageNamer } from './pageNames';
import { parsePublication } from './publication';
import { publish, wordsAtOpening } from './publish';
import { receive } from './receive';

/** A common folder, and a clock that all read. */
function review() {
  const folder = new Map<string, string>();
  let minute = 0;
  const clock = (lateHours: number) => new Date(Date.UTC(2026, 0, 5, 9 - lateHours, minute++)).toISOString();

  /** A window of this participant, with his copy of the document: as it came, or as a window had it. */
  function open(author: string, copy?: Pages, lateHours = 0) {
    const later = () => clock(lateHours);
    const fresh = copy ? copy.map(page => ({ ...page })) : pagesFromSource('f', 3);
    const states = [createPageNamer('f')(fresh)];
    let words = wordsAtOpening(states[0] as Pages, author);
    const pages = () => states.at(-1) as Pages;
    const step = (next: Pages) => void states.push(next);
    const read = (name: string) => parsePublication(folder.get(name));
    const takeIn = (change: (pages: Pages) => Pages) => void states.splice(0, states.length, ...states.map(change));

    function sync() {
      const all = [...folder.keys()].flatMap(name => read(name) ?? []);
      takeIn(receive(pages(), all, author, words));
      const own = all.filter(publication => publication.author === author);
      const said = publish(pages(), author, own, words, later());
      words = said.words;
      if (said.isNew) folder.set(author, JSON.stringify(said.publication));
    }
    const find = (id: string) =>
      pages()
        .flatMap(({ annotations }) => annotations)
        .find(comment => comment.id === id) as Annotation;
    const placeOf = (id: string) => pages().findIndex(page => page.annotations.some(comment => comment.id === id));
    function change(id: string, next: (comment: Annotation) => Annotation) {
      const date = later();
      const changed = replaceAnnotation(pages(), pages()[placeOf(id)]?.id ?? '', next(find(id)), author);
      const dated = (value: string | undefined) => (value && value > '2026-06' ? date : value);
      step(
        JSON.parse(JSON.stringify(changed), (_key, value) =>
          typeof value === 'string' ? (dated(value.match(/^20\d\d-.*Z$/)?.[0]) ?? value) : value,
        ),
      );
    }
    return {
      pages,
      step,
      sync,
      find,
      undo: () => void states.pop(),
      write(id: string, page = 0, contents = id) {
        const date = later();
        const at = pages()[page]?.id ?? '';
        step(addAnnotation(pages(), at, { ...NOTE, id, author, contents, created: date, modified: date }));
      },
      change,
      edit: (id: string, contents: string) => change(id, comment => ({ ...comment, contents })),
      answer: (id: string, text: string) => change(id, comment => answered(comment, author, text)),
      judge: (id: string, state: 'accepted' | 'rejected') =>
        change(id, comment => ({ ...comment, review: { state, author, modified: later() } })),
      remove: (id: string) => step(removeAnnotation(pages(), pages()[placeOf(id)]?.id ?? '', id)),
      /** What stands on each page, with its answers. */
      seen: () =>
        pages().map(({ annotations }) =>
          annotations
            .map(({ contents, replies = [], review }) =>
              [contents, ...replies.map(reply => `> ${reply.contents}`), ...(review ? [review.state] : [])].join(' '),
            )
            .toSorted()
            .join(', '),
        ),
    };
  }
  return { open, folder };
}

const NOTE: Annotation = {
  kind: 'note',
  at: [10, 10],
  attachment: { size: 3, mime: 'text/plain', name: 'a.txt', binary: 'f'.repeat(64) },
  id: '',
  author: '',
  created: '',
  modified: '',
  contents: '',
  color: [1, 0, 0],
  opacity: 1,
};

test('what makes one proposal in the file of one participant does so for the others', () => {
  const { open } = review();
  const [anne, bob] = [open('Anne'), open('Bob')];
  for (const id of ['neuf', 'barré', 'seul']) anne.write(id);
  const read = ({ annotations, ...page }: PageRef): PageRef => ({
    ...page,
    annotations: annotations.map((comment, origin) => ({ ...comment, origin })),
    takenComments: annotations.map((comment, index) => ({
      ...{ index, annotationId: `${index}R`, read: comment, hasLook: true, thread: [] },
      ...(index === 1 && { partOf: 0 }),
    })),
  });
  anne.step(anne.pages().map(read));
  syncAll(anne, bob);
  const partners = withPartners(bob.pages()[0] as PageRef, [bob.find('neuf')]);
  expect(partners.map(({ id }) => id)).toEqual(['neuf', 'barré']);
});

type Participant = ReturnType<ReturnType<typeof review>['open']>;

/** Until everybody has everything. */
const syncAll = (...all: Participant[]) => {
  for (let round = 0; round < 3; round++) for (const participant of all) participant.sync();
};

describe('comments of a shared review', () => {
  const begin = () => {
    const { open, folder } = review();
    const [anne, bob] = [open('Anne'), open('Bob')];
    anne.write('a');
    bob.write('b', 1);
    syncAll(anne, bob);
    return { open, folder, anne, bob };
  };

  const scenes: [string, (scene: ReturnType<typeof begin>) => void, string[]][] = [
    ['arrive', () => {}, ['a', 'b', '']],
    [
      'are edited by their author after somebody has answered',
      ({ anne, bob }) => {
        anne.edit('a', 'A');
        bob.answer('a', 'oui');
        bob.judge('a', 'accepted');
      },
      ['A > oui accepted', 'b', ''],
    ],
    [
      'get answers of both at once',
      ({ anne, bob }) => {
        anne.answer('b', 'un');
        bob.answer('b', 'deux');
      },
      ['a', 'b > un > deux', ''],
    ],
    ['are gone when their author removes them', ({ bob }) => bob.remove('b'), ['a', '', '']],
    [
      'come back when he undoes that',
      ({ anne, bob }) => {
        bob.remove('b');
        syncAll(anne, bob);
        bob.undo();
      },
      ['a', 'b', ''],
    ],
    [
      'are as before when he undoes a change',
      ({ anne, bob }) => {
        bob.edit('b', 'B');
        syncAll(anne, bob);
        expect(anne.seen()[1]).toBe('B');
        bob.undo();
      },
      ['a', 'b', ''],
    ],
    [
      'lose an answer and a state that are undone',
      ({ anne, bob }) => {
        bob.answer('a', 'oui');
        bob.judge('a', 'rejected');
        syncAll(anne, bob);
        expect(anne.seen()[0]).toBe('a > oui rejected');
        bob.undo();
        bob.undo();
      },
      ['a', 'b', ''],
    ],
    [
      'stay when others undo what they did before',
      ({ anne, bob }) => {
        anne.undo();
        syncAll(anne, bob);
      },
      ['', 'b', ''],
    ],
    [
      'find their page where it was moved',
      ({ anne, bob }) => {
        anne.step(movePages(anne.pages(), new Set([anne.pages()[2]?.id ?? '']), 0));
        bob.write('c', 2);
        syncAll(anne, bob);
        expect(anne.seen()).toEqual(['c', 'a', 'b']);
        anne.step(movePages(anne.pages(), new Set([anne.pages()[0]?.id ?? '']), 3));
      },
      ['a', 'b', 'c'],
    ],
  ];
  test.each(scenes)('%s', (_name, play, expected) => {
    const scene = begin();
    play(scene);
    syncAll(scene.anne, scene.bob);
    expect(scene.anne.seen()).toEqual(expected);
    expect(scene.bob.seen()).toEqual(expected);
    // Nothing goes to and fro.
    const files = [...scene.folder.values()];
    const pages = scene.bob.pages();
    syncAll(scene.anne, scene.bob);
    expect([...scene.folder.values()]).toEqual(files);
    expect(scene.bob.pages()).toBe(pages);
  });

  test('survive whoever opens an older copy, or one without them', () => {
    const { open, anne, bob } = begin();
    const old = anne.pages();
    bob.answer('a', 'oui');
    anne.write('c', 2);
    anne.edit('a', 'A');
    anne.remove('c');
    anne.write('d', 2);
    syncAll(anne, bob);
    const expected = ['A > oui', 'b', 'd'];
    for (const copy of [old, undefined]) {
      const [again, carl] = [open('Anne', copy), open('Carl', copy)];
      syncAll(carl, again, bob);
      for (const participant of [again, carl, bob]) expect(participant.seen()).toEqual(expected);
    }
  });

  test('are gone when their author removes them before he has exchanged anything', () => {
    const { open, anne, bob } = begin();
    const again = open('Anne', anne.pages());
    again.remove('a');
    syncAll(again, bob);
    for (const participant of [again, bob]) expect(participant.seen()).toEqual(['', 'b', '']);
  });

  test('of two windows of one person are together', () => {
    const { open, folder, anne, bob } = begin();
    const other = open('Anne');
    other.write('e', 2);
    anne.write('f', 2);
    syncAll(anne, other, bob);
    other.remove('a');
    anne.edit('f', 'F');
    syncAll(anne, other, bob);
    for (const participant of [anne, other, bob]) expect(participant.seen()).toEqual(['', 'b', 'F, e']);
    const files = [...folder.values()];
    syncAll(anne, other);
    expect([...folder.values()]).toEqual(files);
  });

  test('are edited and removed on a workstation whose clock is late', () => {
    const { open, anne, bob } = begin();
    anne.write('c', 2);
    syncAll(anne, bob);
    const late = open('Anne', undefined, 3);
    late.sync();
    late.edit('a', 'A');
    late.remove('c');
    syncAll(late, bob, anne);
    for (const participant of [late, bob, anne]) expect(participant.seen()).toEqual(['A', 'b', '']);
  });

  test('that were removed stay so when a cloud client keeps an older file of their author', () => {
    const { open, folder, anne, bob } = begin();
    const conflict = folder.get('Anne') ?? '';
    anne.remove('a');
    anne.write('c', 2);
    syncAll(anne, bob);
    const current = folder.get('Anne') ?? '';
    folder.clear();
    folder.set('Anne (PC-2)', conflict).set('Anne', current);
    const again = open('Anne');
    again.write('d');
    syncAll(again, bob);
    const carl = open('Carl');
    syncAll(carl, bob);
    for (const participant of [again, bob, carl]) expect(participant.seen()).toEqual(['d', 'b', 'c']);
  });

  test('are not lost when two windows of one person write at once', () => {
    const { open, folder, anne, bob } = begin();
    const other = open('Anne');
    other.sync();
    const before = folder.get('Anne') ?? '';
    anne.remove('a');
    anne.sync();
    folder.set('Anne', before);
    other.write('e', 2);
    syncAll(other, anne, bob);
    for (const participant of [anne, other, bob]) expect(participant.seen()).toEqual(['', 'b', 'e']);
  });

  test('of a page that somebody deletes for himself stay with the others', () => {
    const { anne, bob } = begin();
    const whole = anne.pages();
    anne.step(whole.slice(1));
    syncAll(anne, bob);
    expect(bob.seen()).toEqual(['a', 'b', '']);
    anne.undo();
    bob.answer('a', 'oui');
    syncAll(anne, bob);
    expect(anne.seen()).toEqual(['a > oui', 'b', '']);
  });

  test('under a redaction never come back', () => {
    const { open, anne, bob } = begin();
    const [first, ...rest] = anne.pages();
    const second = { ...rest[0], redactions: [[0, 0, 50, 50]] } as unknown as (typeof rest)[number];
    anne.step([first as typeof second, second, ...rest.slice(1)]);
    syncAll(anne, bob);
    anne.step([first as typeof second, { ...second, redactions: [], annotations: [] }, ...rest.slice(1)]);
    syncAll(anne, bob);
    expect(anne.seen()).toEqual(['a', '', '']);
    const carl = open('Carl', anne.pages());
    syncAll(carl, anne, bob);
    expect(carl.seen()).toEqual(['a', '', '']);
  });

  test('of their author that he redacts leave the common folder', () => {
    const { folder, anne, bob } = begin();
    anne.write('c', 2, 'secret');
    anne.answer('c', 'encore secret');
    syncAll(anne, bob);
    const [first, second, third] = anne.pages() as [Pages[number], Pages[number], Pages[number]];
    anne.step([first, second, { ...third, redactions: [[0, 0, 50, 50]] }]);
    syncAll(anne, bob);
    anne.step([first, second, { ...third, redactions: [], annotations: [] }]);
    syncAll(anne, bob);
    expect([...folder.values()].join()).not.toContain('secret');
    expect(bob.seen()).toEqual(['a', 'b', '']);
  });

  test('of a damaged file do no harm', () => {
    const { folder, anne } = begin();
    const good = JSON.parse(folder.get('Bob') ?? '');
    const bad = [null, 3, {}, { page: 'x', annotation: NOTE }, { page: 0, annotation: { kind: 'note', id: 'z' } }];
    folder.set(
      'Bob',
      JSON.stringify({ ...good, comments: [...bad, ...good.comments], said: [null, {}], gone: [], covered: 4 }),
    );
    folder.set('Carl', '{"author":"Carl"');
    folder.set('Dora', 'null');
    anne.sync();
    expect(anne.seen()).toEqual(['a', 'b', '']);
  });
});

test('the states of a comment are those that everybody has set', () => {
  const { open } = review();
  const [anne, bob] = [open('Anne'), open('Bob')];
  anne.write('a');
  syncAll(anne, bob);
  bob.judge('a', 'accepted');
  anne.judge('a', 'rejected');
  syncAll(anne, bob);
  for (const { find } of [anne, bob]) {
    expect(statesOf(find('a')).map(({ author, state }) => `${author} ${state}`)).toEqual([
      'Bob accepted',
      'Anne rejected',
    ]);
  }
});

test('a stamp that only the file can show comes to no older copy, and its moves and answers to all that have it', () => {
  const { open } = review();
  const look = { kind: 'stamp', rect: [0, 0, 9, 9], rotation: 0, label: 'Logo', contents: 'logo', origin: 0 } as const;
  const logo: Annotation = { ...NOTE, ...look, id: 'logo', author: 'Anne' };
  const read = { index: 0, annotationId: '', read: logo, hasLook: true, isGuest: true, isDrawnStamp: true } as const;
  const stamped = () =>
    pagesFromSource('f', 1).map(page => ({ ...page, annotations: [logo], takenComments: [{ ...read, thread: [] }] }));
  const [anne, bob, older] = [open('Anne', stamped()), open('Bob', stamped()), open('Carl', pagesFromSource('f', 1))];
  anne.answer('logo', 'oui');
  syncAll(anne, bob, older);
  expect([anne, bob, older].map(({ seen }) => seen())).toEqual([['logo > oui'], ['logo > oui'], ['']]);
  anne.change('logo', logo => ({ ...logo, rect: [50, 50, 59, 59] }) as Annotation);
  syncAll(anne, bob, older);
  expect([bob.find('logo'), older.seen()]).toMatchObject([{ rect: [50, 50, 59, 59], origin: 0 }, ['']]);
  anne.remove('logo');
  syncAll(anne, bob, older);
  expect(bob.seen()).toEqual(['']);
});
