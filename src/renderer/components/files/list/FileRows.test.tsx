import { expect, test } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { batchFiles, batchRun, batchWork } from '../../../state/batch/batch';
import { FileRows } from './FileRows';

test('once the work is done, the files that have failed are seen first', () => {
  const { app } = playWindow();
  const files = ['a', 'b', 'c', 'd'].map(name => ({ name: `${name}.pdf`, location: `/${name}.pdf` }));
  const failed = { state: 'failed', error: 'illisible' } as const;
  app.set(batchFiles, { files });
  app.set(batchRun, {
    phase: 'finished',
    statuses: new Map([
      ['/b.pdf', failed],
      ['/d.pdf', failed],
    ]),
  });
  const list = draw(
    app,
    <FileRows work={batchWork} label="Fichiers" isOpen={false}>
      {({ file, index }) => <p>{`${index} ${file.name}`}</p>}
    </FileRows>,
  );
  expect([...list.querySelectorAll('p')].map(row => row.textContent)).toEqual([
    '0 b.pdf',
    '1 d.pdf',
    '2 a.pdf',
    '3 c.pdf',
  ]);
});
