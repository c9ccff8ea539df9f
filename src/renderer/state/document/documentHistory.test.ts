/*
 * Checks how a draft's steps fold into the undo history around it. The histories are plain values
 * built from one page whose rotation tells the states apart, so a test reads the rotation to see
 * where undo has led. No test changes the shared `before`, since each function returns a new
 * history.
 */
import { describe, expect, test } from 'vitest';
import { EMPTY_EXTRAS } from '../../../core/document/extras';
import { undo } from '../../../core/document/history';
import { type PageRef, pagesFromSource } from '../../../core/document/pageRef';
import type { DocumentSnapshot } from './document';
import {
  allStates,
  type DocumentHistory,
  factsOf,
  newHistory,
  withAhead,
  withChange,
  withDraft,
  withKnownPages,
  withoutDraft,
} from './documentHistory';

const page = pagesFromSource('s', 1)[0] as PageRef;
const turned = (rotation: number): DocumentSnapshot => ({ pages: [{ ...page, rotation }], extras: EMPTY_EXTRAS });
/**
 * One object serves as opened, saved and first state; `dirty` compares by identity, so an equal
 * copy would not do.
 */
const opened = turned(0);
const before = withChange(newHistory(opened, { file: null, saved: opened }), turned(90));
const back = (history: DocumentHistory) => ({ ...history, steps: undo(history.steps) });
const rotationOf = (history: DocumentHistory) => factsOf(history).pages[0]?.rotation;

describe('a draft', () => {
  const draft = withChange(withChange(withDraft(before), turned(180)), turned(270));

  test('is undone up to its beginning, and is one step in the end', () => {
    expect([factsOf(withDraft(before)).canUndo, rotationOf(back(draft))]).toEqual([false, 180]);
    // The draft's own steps 90, 180, 270 are dropped: the history becomes 0, 90, 270.
    const done = withoutDraft(draft, factsOf(draft).snapshot);
    expect([rotationOf(done), rotationOf(back(done)), rotationOf(back(back(done)))]).toEqual([270, 90, 0]);
  });

  test('that is given up, or has changed nothing, leaves no step', () => {
    // The second end passes the very snapshot the draft began with, which is recognised by
    // identity.
    for (const end of [withoutDraft(draft), withoutDraft(draft, factsOf(before).snapshot)])
      expect([end.steps, factsOf(end).beforeDraft]).toEqual([before.steps, undefined]);
  });

  test('and what was before it hear alike of comments that are read meanwhile', () => {
    const known = withKnownPages(draft, pages => pages.map(page => ({ ...page, takenComments: [] })));
    const done = withoutDraft(known, factsOf(known).snapshot);
    const states = [done, back(done), back(back(done))].map(history => factsOf(history).pages[0]);
    expect(states.map(page => page?.takenComments)).toEqual([[], [], []]);
    // Undone to the start, the state must still be the same object as `saved`, although both were
    // replaced when the comments became known.
    expect(factsOf(back(back(done))).dirty).toBe(false);
    // Nothing has been changed since: the end makes no step.
    const untouched = withKnownPages(withDraft(before), pages => pages.map(page => ({ ...page, takenComments: [] })));
    // The one past state is the unturned page from `before`.
    expect(withoutDraft(untouched, factsOf(untouched).snapshot).steps.past).toHaveLength(1);
  });

  test('keeps the files of pages that it may need at its end', () => {
    const ahead = pagesFromSource('blank', 1);
    const holds = (history: DocumentHistory) => allStates(history).some(({ pages }) => pages[0]?.sourceId === 'blank');
    const held = withAhead(draft, ahead);
    // Ending the draft drops the pages held ahead, and outside a draft `withAhead` returns the
    // history as it was.
    expect([holds(held), holds(withoutDraft(held)), holds(withAhead(before, ahead))]).toEqual([true, false, false]);
  });
});
