import { describe, expect, test } from 'vitest';
import { duplicatePages } from '../document/copyPage';
import { deletePages, insertPages, movePages, type Pages, rotatePages } from '../document/pageList';
import { pagesFromSource } from '../document/pageRef';
import {
  baseOf,
  joinStates,
  type LiveState,
  localPage,
  NO_CHANGES,
  ownChanges,
  parseLiveState,
  sharedRecord,
  stateInFile,
  take,
  withChanges,
  withKnown,
} from './livePages';
import { createPageNamer } from './pageNames';

const digest = (file: string) => file.padEnd(64, '0');

/** A common folder, and windows that open the same file of four pages. */
function liveReview() {
  const folder = new Map<string, string>();
  function open(author: string, copy: Pages = pagesFromSource('f', 4)) {
    const nameAll = createPageNamer('f');
    const states = [nameAll(copy)];
    const pages = () => states.at(-1) as Pages;
    let [base, known] = [baseOf(pages()), undefined as LiveState | undefined];

    function sync() {
      states.splice(0, states.length, ...states.map(nameAll));
      const read = [...folder].flatMap(([, json]) => parseLiveState(json) ?? []);
      let next = joinStates(known ?? NO_CHANGES, ...read);
      known ??= stateInFile(pages(), next);
      const changes = ownChanges(pages(), base);
      if (changes) {
        const names = new Map(pages().map(({ id, reviewName = '' }) => [id, reviewName]));
        const made = withChanges(next, pages(), changes, author, page => ({
          source: digest(page.sourceId),
          ...sharedRecord(page, () => undefined, names),
        }));
        next = made.state;
        folder.set(author, JSON.stringify({ author, ...next }));
        known = withKnown(known, next, changes);
        states.push(
          (states.pop() as Pages).map(page =>
            changes.pages.has(page.reviewName ?? '') ? { ...page, reviewStamp: made.stamp } : page,
          ),
        );
      }
      const ids = new Map(pages().map(({ id, reviewName = '' }) => [reviewName, id]));
      const receive = take(known, next, (name, local) => {
        const page = next.pages[name];
        const place = page && { sourceId: page.source.replace(/0+$/, ''), stamp: page.stamp };
        return page && place && localPage(page, name, place, local, () => undefined, ids);
      });
      states.splice(0, states.length, ...states.map(receive));
      [known, base] = [next, baseOf(pages())];
    }
    return {
      pages,
      sync,
      do: (change: (pages: Pages) => Pages) => void states.push(change(pages())),
      undo: () => void states.pop(),
      at: (...positions: number[]) => new Set(positions.map(at => pages()[at]?.id ?? '')),
      /** The pages of the file, with their turns. */
      seen: () =>
        pages()
          .map(({ pageIndex, rotation }) => `${pageIndex + 1}${rotation ? `/${rotation}` : ''}`)
          .join(' '),
    };
  }
  return { folder, open };
}
type Window = ReturnType<ReturnType<typeof liveReview>['open']>;
const syncAll = (...all: Window[]) => {
  for (let round = 0; round < 3; round++) for (const window of all) window.sync();
};

describe('pages of a live review', () => {
  const scenes: [string, (anne: Window, bob: Window) => void, string][] = [
    [
      'that two turn at once are all turned',
      (anne, bob) => {
        anne.do(pages => rotatePages(pages, anne.at(0), 90));
        bob.do(pages => rotatePages(pages, bob.at(2), 180));
      },
      '1/90 2 3/180 4',
    ],
    [
      'that both turn go as the later wants it',
      (anne, bob) => {
        anne.do(pages => rotatePages(pages, anne.at(0), 90));
        anne.sync();
        bob.do(pages => rotatePages(pages, bob.at(0), 180));
      },
      '1/180 2 3 4',
    ],
    [
      'are moved, deleted and added',
      (anne, bob) => {
        anne.do(pages => movePages(pages, anne.at(3), 0));
        syncAll(anne, bob);
        bob.do(pages => deletePages(pages, bob.at(1)));
        syncAll(anne, bob);
        anne.do(pages => duplicatePages(pages, anne.at(1)).pages);
      },
      '4 2 2 3',
    ],
    [
      'come back when their deletion is undone',
      (anne, bob) => {
        anne.do(pages => deletePages(pages, anne.at(1)));
        syncAll(anne, bob);
        expect(bob.seen()).toBe('1 3 4');
        bob.do(pages => rotatePages(pages, bob.at(0), 90));
        syncAll(anne, bob);
        anne.undo();
      },
      '1/90 2 3 4',
    ],
    [
      'keep what others did when one undoes something else',
      (anne, bob) => {
        anne.do(pages => rotatePages(pages, anne.at(0), 90));
        bob.do(pages => rotatePages(pages, bob.at(1), 90));
        syncAll(anne, bob);
        anne.undo();
      },
      '1 2/90 3 4',
    ],
  ];
  test.each(scenes)('%s', (_name, play, expected) => {
    const { folder, open } = liveReview();
    const [anne, bob] = [open('Anne'), open('Bob')];
    syncAll(anne, bob);
    play(anne, bob);
    syncAll(anne, bob);
    expect([anne.seen(), bob.seen()]).toEqual([expected, expected]);
    const [files, pages] = [[...folder.values()], bob.pages()];
    syncAll(anne, bob);
    expect([...folder.values()]).toEqual(files);
    expect(bob.pages()).toBe(pages);
    // Whoever comes later has it all, with the first file or with one that was saved since.
    for (const copy of [undefined, anne.pages()]) {
      const late = open('Carl', copy);
      syncAll(late, bob);
      expect([late.seen(), bob.seen()]).toEqual([expected, expected]);
    }
  });

  test('keep their comments, their ids here, and links to each other', () => {
    const { open } = liveReview();
    const [anne, bob] = [open('Anne'), open('Bob')];
    syncAll(anne, bob);
    const note = { kind: 'note', at: [1, 1], id: 'n', author: 'Bob' } as never;
    bob.do(pages => pages.map((page, at) => (at === 1 ? { ...page, annotations: [note] } : page)));
    const target = anne.pages()[3]?.id ?? '';
    const link = { id: 'l', rect: [0, 0, 9, 9], target: { kind: 'page', pageId: target } } as never;
    anne.do(pages => pages.map((page, at) => (at === 1 ? { ...page, newLinks: [link] } : page)));
    anne.do(pages => insertPages(pages, 0, pagesFromSource('e', 1)));
    const ids = bob.pages().map(({ id }) => id);
    syncAll(anne, bob);
    expect(bob.pages().map(({ sourceId }) => sourceId)).toEqual(['e', 'f', 'f', 'f', 'f']);
    expect(
      bob
        .pages()
        .slice(1)
        .map(({ id }) => id),
    ).toEqual(ids);
    expect(bob.pages()[2]).toMatchObject({ annotations: [{ id: 'n' }], newLinks: [{ target: { pageId: ids[3] } }] });
  });

  test('whose records are damaged stay as they are', () => {
    const { folder, open } = liveReview();
    const [anne, bob] = [open('Anne'), open('Bob')];
    syncAll(anne, bob);
    anne.do(pages => rotatePages(pages, anne.at(0, 1), 90));
    anne.sync();
    const state = JSON.parse(folder.get('Anne') ?? '');
    delete state.pages[1].record.fields;
    folder.set('Anne', JSON.stringify(state)).set('X', '[]').set('Y', '{"author":"Y","pages":{"1":null},"gone":7}');
    bob.sync();
    expect(bob.seen()).toBe('1 2/90 3 4');
  });

  test('that claim to be the last ever do not undo what comes after them', () => {
    const { folder, open } = liveReview();
    const [anne, bob] = [open('Anne'), open('Bob')];
    syncAll(anne, bob);
    anne.do(pages => rotatePages(pages, anne.at(0), 90));
    anne.sync();
    for (const last of ['999999999', 'zzz']) {
      folder.set('Eve', (folder.get('Anne') ?? '').replaceAll('000000001 Anne', `${last} Eve`));
      anne.do(pages => rotatePages(pages, anne.at(0), 90));
      syncAll(anne, bob);
    }
    expect([anne.seen(), bob.seen()]).toEqual(['1/270 2 3 4', '1/270 2 3 4']);
  });
});
