import { useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { PrintPreview } from './PrintPreview';
import type { PrintChoice } from './printChoice';

const duplex = { kind: 'nup', sheet: 'A4', duplex: true } as const;

vi.mock('../../pdf/answers/fontRoom', () => ({ fontRoom: () => document }));
/** The first of the chosen pages tells how many faces there are. */
vi.mock('./printBytes', () => ({
  async printBytes(_: unknown, { pages: [faces = 0] }: PrintChoice, { first }: { first: number }) {
    if (faces > 100) throw new Error('Zone vide');
    return { bytes: new Uint8Array(Math.min(faces, first)), faces };
  },
}));
vi.mock('../../pdf/printing/drawFaces', () => ({
  drawFaces: async (bytes: Uint8Array) =>
    Array.from(bytes, () => ({ canvas: document.createElement('canvas'), width: 155, height: 220 })),
}));
vi.mock(import('../../pdf/opening/engine'), async importOriginal => ({
  ...(await importOriginal()),
  holdSharedWorker: async () => () => {},
}));

let choose = (_: Partial<PrintChoice>) => {};
function Dialog() {
  const [choice, setChoice] = useState<PrintChoice>({ pages: [1], dpi: 150, comments: true });
  choose = changes => setChoice({ ...choice, ...changes });
  return <PrintPreview choice={choice} valid={choice.pages.length > 0} />;
}

function play() {
  const host = draw(playWindow().app, <Dialog />);
  const hint = () => host.querySelector('.hint')?.textContent;
  return {
    choose: (changes: Partial<PrintChoice>) => flushSync(() => choose(changes)),
    hint,
    says: (text: string) => vi.waitFor(() => expect(hint()).toBe(text)),
    faces: () => Array.from(host.querySelectorAll('canvas'), ({ title }) => title),
  };
}

test('it tells how many sheets there will be, and shows the first', async () => {
  const { choose, says, faces } = play();
  await says('1 feuille(s).');
  choose({ pages: [12] });
  await says('8 premières feuilles sur 12.');
  expect(faces()).toHaveLength(8);
  choose({ imposition: duplex });
  await says('12 faces : 6 feuille(s) recto verso (8 premières faces montrées).');
  choose({ pages: [3] });
  await says('3 faces : 2 feuille(s) recto verso.');
  expect(faces()).toEqual(['Face 1', 'Face 2', 'Face 3']);
});

test('changes that come together are shown once, and the last faces stay when there are none', async () => {
  const { choose, hint, says, faces } = play();
  await says('1 feuille(s).');
  const seen = new Set<number>();
  const watching = setInterval(() => seen.add(faces().length), 5);
  choose({ pages: [5] });
  choose({ pages: [2] });
  await says('2 feuille(s).');
  clearInterval(watching);
  expect(seen).not.toContain(5);

  choose({ dpi: 600 });
  expect(hint()).toBe('2 feuille(s).');
  choose({ pages: [101] });
  await says('Aperçu impossible : Zone vide');
  choose({ pages: [] });
  await says('Aucune page à imprimer.');
  expect(faces()).toEqual(['Feuille 1', 'Feuille 2']);
});
