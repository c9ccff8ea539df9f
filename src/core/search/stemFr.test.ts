import { expect, test } from 'vitest';
import { stemFr } from './stemFr';

test.each([
  ['déliber', 'délibération délibérer délibérés DÉLIBÉRÉ'],
  ['continuel', 'continuellement'],
  ['heureux', 'heureusement'],
  ['viv', 'vivement'],
  ['abond', 'abondamment'],
  ['évident', 'évidemment'],
  ['cheval', 'chevaux'],
  ['château', 'châteaux'],
  ['national', 'nationaux nationale'],
  ['publiqu', 'publicité'],
  ['possibil', 'possibilité'],
  ['collect', 'collectivité'],
  ['navig', 'navigateur'],
  ['instruct', 'instruction'],
  ['théolog', 'théologie'],
  ['excellent', 'excellence'],
  ['fin', 'finissons finissent'],
  ['aim', 'aimer aimé aimerions aimaient'],
  ['mang', 'mangeassent'],
  ['pai', 'payer'],
  ['tapis', 'tapis'],
  ['ouvri', 'ouvrière'],
  ['premi', 'premières'],
  ['colon', 'colonne'],
  ['crem', 'crème'],
  ['naïv', 'naïve'],
  ['noël', 'noël'],
  ['porte-monnaie', 'porte-monnaie'],
])('%s is the stem of %s', (stem, words) => {
  expect(new Set(words.split(' ').map(stemFr))).toEqual(new Set([stem]));
});
