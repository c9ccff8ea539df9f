import {
  chmodSync,
  chownSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { basename, join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { systemTemporaryFolder, temporaryFolder, temporaryProfile } from '../../../../test/temporaryFolder';
import { testWith } from '../../../../test/testWith';
import { inboxFolder, takeIntoInbox } from './printInbox';
import type { SpoolJob } from './printOwners';
import { type ReceivedPrint, SpoolWatcher } from './spoolWatcher';

temporaryProfile();

beforeEach(() => {
  systemTemporaryFolder();
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
});

/** The printer of a computer, with a queue that can fall silent. */
function playPrinter(folder = temporaryFolder()) {
  const queue = { jobs: [] as SpoolJob[], isSilent: false, asked: 0 };
  return {
    folder,
    queue,
    print(id: number, user: string, document = `Lettre ${id}`) {
      queue.jobs.push({ id, user, document, printed: true });
      writeFileSync(join(folder, `impression-${id}.pdf`), `${document}%%EOF\r\n`);
    },
    programOf(user: string) {
      const prints: ReceivedPrint[] = [];
      const held: string[] = [];
      const errors: unknown[] = [];
      const onFolder = vi.fn();
      const options = { take: takeIntoInbox };
      const watcher = new SpoolWatcher({
        folder,
        user,
        onFolder,
        take: (path, name) => options.take(path, name),
        async readJobs() {
          queue.asked++;
          return queue.isSilent ? undefined : [...queue.jobs];
        },
        async removeJobs(ids) {
          queue.jobs = queue.jobs.filter(({ id }) => !ids.includes(id));
        },
        onPrint: print => prints.push(print),
        onHeld: reason => held.push(reason),
        onError: error => errors.push(error),
      });
      return {
        options,
        prints,
        held,
        errors,
        onFolder,
        names: () => prints.map(({ path }) => basename(path)),
        async look(times = 1) {
          for (; times > 0; times--) {
            vi.advanceTimersByTime(1000);
            await watcher.tick();
          }
        },
      };
    },
  };
}

test('of prints sent at once by two users, each gets his own, all of them', async () => {
  const { print, programOf, queue, folder } = playPrinter();
  const marie = programOf('marie');
  const paul = programOf('paul');
  for (const id of [1, 2, 3, 4, 5]) print(id, id % 2 ? 'OFFICE\\Marie' : 'paul', 'Bilan.docx');
  await Promise.all([marie.look(2), paul.look(2)]);
  await Promise.all([marie.look(9), paul.look(9)]);
  expect([marie, paul].map(({ prints }) => prints.map(({ path }) => readFileSync(path, 'latin1').length))).toEqual([
    [17, 17, 17],
    [17, 17],
  ]);
  expect(marie.prints[0]?.jobName).toBe('Bilan.docx');
  expect([queue.jobs, readdirSync(folder), marie.errors, paul.errors]).toEqual([[], [], [], []]);
});

test('a print is taken when it is whole, and nobody is asked before, or about an empty folder', async () => {
  const { folder, queue, programOf } = playPrinter();
  const { look, names } = programOf('marie');
  const path = join(folder, 'Impression.PDF');
  await look(3);
  for (const content of ['', '%PDF', '%PDF %%EOF more', '%PDF %%EOF more %%EOF']) {
    expect([names(), queue.asked]).toEqual([[], 0]);
    writeFileSync(path, content);
    await look();
  }
  await look();
  expect([names(), queue.asked]).toEqual([['Impression.pdf'], 1]);
});

test.each([
  ['of a finished job', true, 60],
  ['without a job', false, 500],
])('a print %s that has no end arrives as it is, once it no longer grows', async (_case, hasJob, seconds) => {
  const { folder, queue, programOf } = playPrinter();
  const { look, prints } = programOf('marie');
  if (hasJob) queue.jobs.push({ id: 1, user: 'marie', document: 'Plan', printed: true });
  const path = join(folder, 'impression-1.pdf');
  for (const content of ['%PDF', '%PDF…']) {
    writeFileSync(path, content);
    await look(15);
  }
  expect(prints).toEqual([]);
  await look(seconds);
  expect(prints).toMatchObject([{ jobName: hasJob ? 'Plan' : '' }]);
});

test('while the queue is silent nobody takes a print, and its user is told once', async () => {
  const { print, programOf, queue } = playPrinter();
  const { look, names, held } = programOf('marie');
  queue.isSilent = true;
  print(1, 'marie');
  print(2, 'marie');
  await look(10);
  expect([names(), held]).toEqual([[], []]);
  await look(60);
  expect([names(), held]).toEqual([[], [expect.stringContaining('ne répond pas')]]);
  queue.isSilent = false;
  await look(30);
  expect(names()).toEqual(['Lettre 1.pdf', 'Lettre 2.pdf']);
});

test('the print that a colleague leaves for weeks is asked about once', async () => {
  const { print, programOf, queue } = playPrinter();
  const { look, names } = programOf('marie');
  print(1, 'paul');
  await look(500);
  print(2, 'marie');
  await look(2);
  expect([names(), queue.asked, queue.jobs.map(({ id }) => id)]).toEqual([['Lettre 2.pdf'], 2, [1]]);
});

test('a printer that knows one name only writes over the print of a colleague', async () => {
  const { folder, programOf, queue } = playPrinter();
  const { look, prints } = programOf('marie');
  for (const [id, user] of ['paul', 'marie'].entries()) {
    queue.jobs.push({ id, user, document: user, printed: true });
    writeFileSync(join(folder, 'impression.pdf'), `${user}%%EOF`);
    await look(100);
  }
  expect(prints.map(({ jobName, path }) => [jobName, readFileSync(path, 'latin1')])).toEqual([['marie', 'marie%%EOF']]);
});

test('a print that can’t be moved holds up no other', async () => {
  const { print, programOf } = playPrinter();
  const { look, names, options, held, errors } = programOf('marie');
  options.take = (path, name) =>
    path.endsWith('1.pdf') ? Promise.reject(Object.assign(new Error(), { code: 'ENOSPC' })) : takeIntoInbox(path, name);
  print(1, 'marie');
  print(2, 'marie');
  await look(60);
  expect(names()).toEqual(['Lettre 2.pdf']);
  expect(held).toEqual([expect.stringContaining('est plein')]);
  expect(errors.length).toBeLessThan(20);
  options.take = takeIntoInbox;
  await look(30);
  expect(names()).toEqual(['Lettre 2.pdf', 'Lettre 1.pdf']);
});

testWith.fileModes('what another user may have written is no print, and holds up none', async () => {
  const { print, programOf, folder } = playPrinter();
  const { look, names, held } = programOf('marie');
  print(1, 'marie', 'Contrat');
  print(3, 'marie');
  chmodSync(join(folder, 'impression-1.pdf'), 0o666);
  if (process.getuid?.() === 0) {
    print(2, 'marie', 'Devis');
    chownSync(join(folder, 'impression-2.pdf'), 65534, 65534);
  }
  await look(60);
  expect(names()).toEqual(['Lettre 3.pdf']);
  expect(held).toEqual([expect.stringContaining('« Contrat » n’a pas été reçu')]);
});

test('a printer may be removed and come back', async () => {
  const { folder, print, programOf } = playPrinter();
  const { look, names, errors, onFolder } = programOf('marie');
  await look();
  rmSync(folder, { recursive: true });
  await look(2);
  mkdirSync(folder);
  print(1, 'marie');
  await look(2);
  expect(onFolder).toBeCalledTimes(3);
  expect([names(), errors]).toEqual([['Lettre 1.pdf'], []]);
});

test.each(['con', 'a/b\\c', 'é'.repeat(300), 'facture\u202efdp.exe', '..', ''])(
  'a document named %j arrives',
  async name => {
    const { print, programOf } = playPrinter();
    const { look, prints } = programOf('marie');
    print(1, 'marie', name);
    await look(2);
    expect(readdirSync(await inboxFolder())).toEqual(prints.map(({ path }) => basename(path)));
    expect(prints).toMatchObject([{ jobName: name }]);
  },
);

const OTHER_DISK = '/dev/shm';
test.runIf(process.platform === 'linux' && existsSync(OTHER_DISK))(
  'from another disk a print arrives once, with its time',
  async () => {
    const folder = mkdtempSync(join(OTHER_DISK, 'ostrel-test-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const path = join(folder, 'impression-1.pdf');
    writeFileSync(path, 'x'.repeat(1e6));
    utimesSync(path, 1, 1);
    const taken = await Promise.allSettled([takeIntoInbox(path, 'a.pdf'), takeIntoInbox(path, 'b.pdf')]);
    expect(taken.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
    const names = readdirSync(await inboxFolder());
    expect([readdirSync(folder), names]).toEqual([[], [expect.stringMatching(/^[ab]\.pdf$/)]]);
    expect(statSync(join(await inboxFolder(), String(names[0]))).mtimeMs).toBe(1000);
  },
);
