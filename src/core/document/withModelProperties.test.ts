import { expect, test } from 'vitest';
import { EMPTY_INFO } from './extras';
import { withModelProperties } from './withModelProperties';

test('a model’s properties replace those of a document where they say something', () => {
  const info = { ...EMPTY_INFO, title: 'Rapport', author: 'Ana', language: 'fr-FR', custom: { A: '0', B: '2' } };
  const model = { ...EMPTY_INFO, title: '  ', author: 'Mairie', displayTitle: true, custom: { A: '1' } } as const;
  expect(withModelProperties(info, model)).toEqual({
    ...info,
    author: 'Mairie',
    displayTitle: true,
    custom: { A: '1', B: '2' },
  });
});
