import { expect, test } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { batchFiles, batchRun, batchWork } from '../../../state/batch/batch';
import { FileRow } from './FileRow';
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

test('the tip of a row names what was written, though that has got another name than was meant', () => {
  const { app } = playWindow();
  const files = ['/a/lettre.pdf', '/b/lettre.pdf', '/c/lettre.pdf'].map(location => ({ name: 'lettre.pdf', location }));
  const statuses = new Map([
    ['/a/lettre.pdf', { state: 'done', name: 'lettre (2).pdf', location: '/out/lettre (2).pdf', note: '' }],
    ['/b/lettre.pdf', { state: 'failed', error: 'illisible' }],
  ] as const);
  app.set(batchFiles, { files });
  const list = draw(
    app,
    <FileRows work={batchWork} label="Fichiers" isOpen={false}>
      {row => (
        <FileRow
          {...row}
          status={statuses.get(row.file.location as never)}
          target="/out/lettre.pdf"
          name={row.file.name}
          outcome=""
        />
      )}
    </FileRows>,
  );
  expect([...list.querySelectorAll('[role=listitem]')].map(row => row.getAttribute('title'))).toEqual([
    '/a/lettre.pdf\n→ /out/lettre (2).pdf',
    '/b/lettre.pdf',
    '/c/lettre.pdf\n→ /out/lettre.pdf',
  ]);
});
