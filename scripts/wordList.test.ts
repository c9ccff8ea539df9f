import { expect, test } from 'vitest';
import { addBritish, addWords } from './wordList';

test('a dictionary gives all forms of its words, and the parts of those with an apostrophe', () => {
  const words = new Set<string>();
  const affixes = `
    FLAG long
    NEEDAFFIX ()
    SFX S. Y 2
    SFX S. 0 s/D' [^s]
    SFX S. al aux/D' al
    PFX D' Y 1
    PFX D' 0 d' .
    PFX Re Y 1
    PFX Re 0 re .`;
  addWords(words, affixes, "4\nlocal/S.D'\nfaire/Re\nracine/()S.\naujourd’hui/D'\n2e");
  expect([...words].sort()).toEqual(['aujourd', 'faire', 'hui', 'local', 'locals', 'locaux', 'racines', 'refaire']);
});

test('English words are known in their British spelling too', () => {
  const words = new Set(['color', 'doctor', 'organization', 'labeled', 'size', 'analyze']);
  addBritish(words);
  expect([...words].slice(6).sort()).toEqual(['analyse', 'colour', 'labelled', 'organisation']);
});
