import { expect, test } from 'vitest';
import { asksForPersonalNumber, holdsPersonalNumber } from './personalNumbers';

test.each([
  ['185057800608491', true],
  ['1 85 05 78 006 084 91', true],
  ['1 85 05 78 006 084', true],
  ['2 91 12 2A 004 123 46', true],
  ['185057800608438', false], // not its key
  ['078-05-1120', true],
  ['FR14 2004 1010 0505 0001 3M02 606', true],
  ['IBAN : de89370400440532013000', true],
  ['20041 01005 0500013M026 06', true], // the same French account without its country
  ['DE88 3704 0044 0532 0130 00', false],
  ['4970-1012-3456-7893', true],
  ['Visa 4111 1111 1111 1111 (12/27)', true],
  ['4111 1111 1111 1112', false],
  ['362 521 879 00034', false], // an establishment, which passes for a card by its check digit
  ['01 23 45 67 89', false],
  ['+33 6 12 34 56 78', false],
  ['12 rue de la République, 75011 Paris', false],
  ['BP 12 place de la mairie 75001 Paris Cedex 04', false],
])('%s', (text, isPersonal) => expect(holdsPersonalNumber(text)).toBe(isPersonal));

test.each([
  ['NumCarteBancaire', '', true],
  ['page1.champ_12', 'Numéro de sécurité sociale', true],
  ['f1_11[0]', 'Part I. Social security number. Enter the first three digits', true],
  ['mot_de_passe', '', true],
  ['Compte rendu', '', false],
  ['Nom', 'Nom de naissance', false],
  ['Adresse', 'À écarter de la voie', false],
])('a field "%s" with the tooltip "%s"', (name, tooltip, isAsked) =>
  expect(asksForPersonalNumber({ name, tooltip, password: false })).toBe(isAsked),
);
