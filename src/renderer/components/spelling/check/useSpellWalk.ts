/*
 * Holds the state of a spell check and connects the reading, the walk through the wrong words and
 * the writing of corrections. An effect starts the reading and adds texts to the walk as they
 * arrive, so the user can begin before it ends. Replacing a word moves the walk on at once, while
 * the document is written afterwards through a queue; corrections that couldn't be written are
 * then handed back to the walk.
 */
import { useEffect, useRef, useState } from 'react';
import type { PageRef } from '../../../../core/document/pageRef';
import {
  type Correction,
  correctWord,
  type FoundWord,
  foundWord,
  leaveWords,
  NEW_WALK,
  pass,
  passAll,
  withTexts,
} from '../../../../core/spelling/walk';
import { createQueue } from '../../../../shared/queue';
import type { AskedSpeller } from '../../../text/spelling/askedSpeller';
import { useAppWindow } from '../../../window/hooks';
import { correct } from './correct';
import { readTexts } from './readTexts';

/** Goes through the document while it is still being read. */
export function useSpellWalk(speller: AskedSpeller) {
  const app = useAppWindow();
  const [walk, setWalk] = useState(NEW_WALK);
  const [reading, setReading] = useState<{ done: boolean; unread: readonly PageRef[]; error?: unknown }>({
    done: false,
    unread: [],
  });
  /** What could not be written last. */
  const [left, setLeft] = useState<readonly Correction[]>([]);
  // createQueue runs on each render, but the ref keeps the first queue, so all corrections of this
  // component share one.
  const inTurn = useRef(createQueue()).current;

  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    // Serves success and failure alike. After an abort it sets nothing, as the component is gone
    // or a new reading has begun.
    const end = (error?: unknown) => signal.aborted || setReading(reading => ({ ...reading, error, done: true }));
    void readTexts(app, speller, signal, some => {
      setWalk(walk => withTexts(walk, some));
      const more = some.flatMap(({ unread }) => unread ?? []);
      if (more.length) setReading(reading => ({ ...reading, unread: [...reading.unread, ...more] }));
    }).then(() => end(), end);
    // Leaving, or another speller, breaks off the reading and silences its reports.
    return () => leaving.abort();
  }, [app, speller]);

  const found = foundWord(walk);
  return {
    walk,
    reading,
    found,
    left,
    pass: (word: FoundWord) => setWalk(walk => pass(walk, word)),
    passAll: (word: FoundWord) => setWalk(walk => passAll(walk, word)),
    replace(word: FoundWord, by: string, everywhere: boolean) {
      // Replacing a word by itself changes nothing, so it counts as passing it and the document
      // gets no update.
      if (by === word.span.word) return setWalk(walk => pass(walk, word));
      const { walk: next, corrections } = correctWord(walk, word, by, everywhere);
      setWalk(next);
      // The message about the previous correction must not outlast the next one.
      setLeft([]);
      void inTurn(async () => {
        const left = await correct(app, corrections);
        if (!left.length) return;
        setWalk(walk => leaveWords(walk, left));
        setLeft(left);
      }).catch(error => setReading(reading => ({ ...reading, error })));
    },
  };
}
