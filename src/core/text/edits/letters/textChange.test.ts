import { expect, test } from 'vitest';
import { compareTexts } from './textChange';

test('recognised words look like the unreadable ones of the same length, and what is typed between them like its neighbours', () => {
  const [before, after] = ['le contrat de vente', 'le présent contrat de vente'];
  const { replacedBy, oldPlace } = compareTexts(before.replace(/\S/g, '\ufffd'), after);
  const model = (word: string) => replacedBy(after.indexOf(word));
  expect(model('vente')).toEqual({ from: before.indexOf('vente'), to: before.indexOf('vente') + 1, rank: 0 });
  expect(model('résent').to).toBeLessThanOrEqual(before.indexOf('de'));
  expect(oldPlace(after.indexOf('vente'))).toBeUndefined();
});
