import 'fake-indexeddb/auto';
import '../../../../test/webLocks';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { playPlatform } from '../../../../test/playPlatform';
import type { Desktop } from '../../../bridge/contract';
import { DEFAULT_HEADER_FOOTER, type HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import type { ProcessWatch } from '../../pdf/batch/fileInWork';
import { type BatchResult, processPdf } from '../../pdf/batch/processPdf';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import { unlessAborted } from '../../pdf/workers/unlessAborted';
import type { BatesJob } from './batesJob';
import { loadResume, saveResume } from './resume';
import { runBatesJob } from './runBatesJob';

vi.mock(import('../../pdf/batch/processPdf'), () => ({ processPdf: vi.fn(), selectedPages: vi.fn() }));

/** What happens to a file of that name before its pages take their numbers. */
const before = new Map<string, () => unknown>();
/** And then. */
const after = new Map<string, () => unknown>();
beforeEach(() => {
  before.clear();
  after.clear();
  const build = async (name: string, { numberPages, signal }: ProcessWatch): Promise<BatchResult> => {
    await unlessAborted(signal, Promise.resolve(before.get(name)?.()));
    const pageCount = Number.parseInt(name, 10);
    await numberPages?.(pageCount);
    await after.get(name)?.();
    return {
      files: [new Uint8Array([1])],
      pageCount,
      notes: name === '2.pdf' ? ['signature retirée'] : [],
      missing: [],
    };
  };
  vi.mocked(processPdf).mockImplementation((_platform, { name }, _options, watch) => build(name, watch));
});
afterEach(() => localStorage.clear());

function withPrefix(prefix: string): HeaderFooterSettings {
  return { ...DEFAULT_HEADER_FOOTER, bates: { ...DEFAULT_HEADER_FOOTER.bates, prefix } };
}

/** Files are named after how many pages they have. */
function play(names: string[], changes: Partial<BatesJob> = {}, members: Partial<Desktop> = {}) {
  const written: string[] = [];
  const journals = new Map<string, string>();
  const { platform, files } = playPlatform({
    beginBatch: async () => 'batch',
    endBatch() {},
    setInBatch() {},
    fileInfo: async paths => paths.map(() => ({ size: 9, modified: 0 })),
    async writeResult(_token, _folder, name) {
      written.push(name);
      return { name };
    },
    async writeNewFile(folder, name, bytes) {
      journals.set(`${folder}/${name}`, new TextDecoder().decode(bytes as Uint8Array));
      return name;
    },
    ...members,
  });
  for (const name of names) files.set(`/in/${name}`, new TextEncoder().encode('%PDF-1.7 startxref'));
  const stop = new AbortController();
  const statuses: BatchFileStatus[] = [];
  const job: BatesJob = {
    files: names.map(name => ({ name, location: `/in/${name}` })),
    settings: DEFAULT_HEADER_FOOTER as HeaderFooterSettings,
    plan: 'A',
    goesOn: false,
    folder: '/out',
    naming: 'bates',
    prefix: '',
    suffix: '',
    overwrite: false,
    shrink: false,
    portfolios: false,
    journalFolder: null,
    ...changes,
  };
  const run = () =>
    runBatesJob(platform, job, {
      signal: stop.signal,
      onStatus(index, status) {
        statuses[index] = status;
      },
    });
  return { run, written, journals, stop, statuses };
}

test('the next start is kept before a file is written; report and journal name the numbers of one that could not be', async () => {
  const kept: unknown[] = [];
  const { run, journals } = play(
    ['5.pdf', '=0.pdf', '1.pdf', '7.pdf', '2.pdf'],
    { journalFolder: '' },
    {
      async writeResult(_token, _folder, name) {
        kept.push([name, ((await loadResume()).get('A')?.start ?? 0) > Number(/(\d+)\.pdf$/.exec(name)?.[1])]);
        return name.includes('000007') ? { error: 'refusé', isFolderLost: false } : { name };
      },
    },
  );
  before.set('=0.pdf', () => {
    throw new Error('abîmé');
  });
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 14, 7), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const report = await run();

  const names = ['VEXA-000001 - VEXA-000005', 'VEXA-000006', 'VEXA-000007 - VEXA-000013', 'VEXA-000014 - VEXA-000015'];
  expect(kept.toSorted()).toEqual(names.map(name => [`${name}.pdf`, true]));
  expect(report).toMatchObject({ pages: 8, first: 'VEXA-000001', last: 'VEXA-000015', folders: ['/out'] });
  expect((await loadResume()).get('A')).toMatchObject({ start: 16, last: 'VEXA-000015' });
  expect(report.journal).toBe('/out/Journal Bates 2026-03-05 14h07.csv');
  expect(
    journals
      .get(report.journal ?? '')
      ?.split('\r\n')
      .slice(1, 6),
  ).toEqual([
    `2026-03-05 14:07;/in/5.pdf;/out/${names[0]}.pdf;5;VEXA-000001;VEXA-000005;`,
    '2026-03-05 14:07;/in/=0.pdf;;;;;abîmé',
    `2026-03-05 14:07;/in/1.pdf;/out/${names[1]}.pdf;1;VEXA-000006;VEXA-000006;`,
    '2026-03-05 14:07;/in/7.pdf;;;;;refusé (numéros VEXA-000007 à VEXA-000013 non utilisés)',
    `2026-03-05 14:07;/in/2.pdf;/out/${names[3]}.pdf;2;VEXA-000014;VEXA-000015;signature retirée`,
  ]);
});

test.each<[string, Partial<BatesJob>, Partial<BatesJob>, string]>([
  ['that go on', { goesOn: true }, { goesOn: true }, 'VEXA-000107'],
  ['that both begin anew', { plan: 'E' }, { plan: 'F' }, 'VEXA-000008'],
  ['with other numbers', {}, { settings: withPrefix('V-') }, 'V-000001'],
])('jobs %s, started in two tabs at the same time, give no number twice', async (_, one, other, next) => {
  await saveResume('A', { start: 100, date: '', last: 'VEXA-000099' });
  const [first, second] = [play(['3.pdf', '4.pdf'], one), play(['2.pdf'], other)];
  let goOn = () => {};
  before.set('4.pdf', () => new Promise<void>(resolve => (goOn = resolve)));
  const running = first.run();
  await vi.waitFor(() => expect(first.written).toHaveLength(1));
  const waiting = second.run();
  await vi.waitFor(() => expect(second.statuses).toMatchObject([{ state: 'running' }]));
  expect(second.written).toEqual([]);
  goOn();
  await running;
  expect((await waiting).first).toBe(next);
});

test('after a stop the report tells what was done, and where the next job begins', async () => {
  const { run, stop, statuses, journals } = play(['3.pdf', '4.pdf'], { journalFolder: '/journal', plan: 'B' });
  before.set('4.pdf', async () => {
    await vi.waitFor(() => expect(statuses[0]?.state).toBe('done'));
    stop.abort();
    await new Promise(() => {});
  });
  const report = await run();
  expect(report.lines).toMatchObject([{ first: 'VEXA-000001', last: 'VEXA-000003' }, { error: 'arrêté' }]);
  expect((await loadResume()).get('B')).toMatchObject({ start: 4, last: 'VEXA-000003' });
  expect([...journals.keys()]).toEqual([report.journal]);
});

test('a job that is stopped before anything is written leaves the next start as it was', async () => {
  const last = { start: 50, date: '2026-01-01T00:00:00.000Z', last: 'VEXA-000049' };
  await saveResume('D', last);
  const { run, stop, written } = play(['3.pdf'], { plan: 'D' });
  after.set('3.pdf', async () => {
    expect((await loadResume()).get('D')?.start).toBe(4);
    stop.abort();
  });
  await run();
  expect([written, (await loadResume()).get('D')]).toEqual([[], last]);
});

test('a job of which nothing could be written leaves the next start as it was', async () => {
  await saveResume('G', { start: 50, date: '', last: 'VEXA-000049' });
  const refused = { writeResult: async () => ({ error: 'refusé', isFolderLost: false }) };
  await play(['3.pdf'], { plan: 'G', goesOn: true }, refused).run();
  expect((await loadResume()).get('G')).toMatchObject({ start: 50, last: 'VEXA-000049' });
});

test('nothing is written whose numbers can’t be kept; a journal that fails leaves the report', async () => {
  const failed = { journalFolder: '/gone', plan: 'C' };
  const { run, written } = play(['3.pdf'], failed, { writeNewFile: () => Promise.reject(new Error('introuvable')) });
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  onTestFinished(() => full.mockRestore());
  const { lines, journalError } = await run();
  expect(lines).toMatchObject([{ error: expect.stringContaining('numéro suivant') }]);
  expect([written, journalError]).toEqual([[], 'introuvable']);
});

test('the journal of a disk that is full or gone lies beside the files that were numbered', async () => {
  const asked: string[] = [];
  const { run } = play(
    ['3.pdf'],
    { journalFolder: '', plan: 'H' },
    {
      async writeNewFile(folder, name) {
        asked.push(folder);
        if (folder === '/out') throw new Error('plus de place');
        return name;
      },
    },
  );
  const { journal, journalError } = await run();
  expect([asked, journal?.startsWith('/in/Journal'), journalError]).toEqual([['/out', '/in'], true, undefined]);
});
