import { expect, test } from 'vitest';
import { playWindow } from '../../../test/playWindow';
import { pick } from './pick';

test('a picker that fails says so and gives nothing', async () => {
  const { app, said } = playWindow([], { openPdfs: () => Promise.reject(new Error('« a.pdf » est verrouillé.')) });
  expect([await pick(app).pdfs('Ouvrir', true), said()]).toEqual([
    [],
    'Fichier non ouvert : « a.pdf » est verrouillé.',
  ]);
});
