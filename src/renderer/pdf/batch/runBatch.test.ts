/*
 * Checks how `runBatch` orders, numbers, names and writes results, asks for passwords and stops,
 * without making any PDF: `processPdf`, `selectedPages` and `combineResults` are mocks. `play`
 * sets up a platform with input files and collects the statuses and what was written. The shared
 * map `work` says by file name what the mocked `processPdf` does, and has to be filled before
 * `run` is called. Gates decide which file is ready first, so that the order of the list can be
 * told from the order of completion.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { emptyPdf } from '../../../../test/fixtures/pdf';
import { protectedByQpdf } from '../../../../test/pdfReaders';
import { playPlatform } from '../../../../test/playPlatform';
import type { Desktop } from '../../../bridge/contract';
import type { WrittenResult } from '../../../bridge/folders';
import type { BatchOptions } from '../../../core/batch/options';
import { DEFAULT_HEADER_FOOTER } from '../../../core/decorations/headerFooter';
import { CertificateError } from '../../../core/pdf/encryption/certificateError';
import { PasswordError } from '../../../core/pdf/encryption/passwordError';
import { type CombinedPart, combineResults } from './combineResults';
import type { ProcessWatch } from './fileInWork';
import { type BatchResult, processPdf } from './processPdf';
import { type BatchFileStatus, type BatchTarget, type BatchWatch, runBatch, type TakenNumbers } from './runBatch';

// Vitest lifts these calls above the imports, so `runBatch` itself gets the mocks.
vi.mock(import('./processPdf'), () => ({ processPdf: vi.fn(), selectedPages: vi.fn() }));
// The rest of the module stays real. Tests give `combineResults` its answer once for each run that
// combines, since `beforeEach` doesn't reset it.
vi.mock(import('./combineResults'), async original => ({ ...(await original()), combineResults: vi.fn() }));

const text = (bytes: Uint8Array = new Uint8Array()) => new TextDecoder().decode(bytes);
/**
 * A `|` separates the files of one result: `A1|A2` gives two files. The page count is independent
 * of that and has to be given where it matters.
 */
const result = (content: string, pages = 1): BatchResult => ({
  files: content.split('|').map(part => new TextEncoder().encode(part)),
  pageCount: pages,
  notes: [],
  missing: [],
});

/** What is done to a file, by its name. */
const work = new Map<string, (watch: ProcessWatch, password?: string) => Promise<BatchResult>>();
beforeEach(() => {
  work.clear();
  // Clears the recorded calls too, so that counts and `lastCall` concern the current test alone.
  vi.mocked(processPdf).mockReset();
  // A file without an entry in `work` succeeds with its own name as content, which is why `b.pdf`
  // can be expected as the text of a written file.
  vi.mocked(processPdf).mockImplementation((_platform, { name, password }, _options, watch) =>
    (work.get(name) ?? (async () => result(name)))(watch, password),
  );
});

/**
 * A name may contain a folder: `a/contrat.pdf` lies at `/in/a/contrat.pdf` and is listed as
 * `contrat.pdf`. What is in `members` replaces the platform's defaults, `writeResult` included;
 * `written` then stays empty.
 */
function play(names: string[], members: Partial<Desktop> = {}) {
  const written = new Map<string, string>();
  // Like a folder that never overwrites, it gives a taken name a `2 ` in front and returns the
  // name really used. That is enough for two files of one name.
  const writeResult = vi.fn(async (_token: string, folder: string, name: string, bytes: Uint8Array) => {
    const free = written.has(`${folder}/${name}`) ? `2 ${name}` : name;
    written.set(`${folder}/${free}`, text(bytes));
    return { name: free } as WrittenResult;
  });
  const { platform, files, picks } = playPlatform({
    beginBatch: async () => 'batch',
    endBatch() {},
    fileInfo: async paths => paths.map(() => ({ size: 9, modified: 0 })),
    writeResult,
    ...members,
  });
  // The header and `startxref` keep these files from being reported as cut short, which would fill
  // `toCheck` in every test.
  for (const name of names) files.set(`/in/${name}`, new TextEncoder().encode(`%PDF-1.7 ${name} startxref`));
  // Holds only the latest status of each file, at its place in the list. A file that was never
  // begun leaves no entry.
  const statuses: BatchFileStatus[] = [];
  const onCombined = vi.fn();
  const stop = new AbortController();
  const run = (target: BatchTarget, options: Partial<BatchOptions> = {}, watch: Partial<BatchWatch> = {}) =>
    runBatch(
      platform,
      names.map(name => ({ name: name.slice(name.indexOf('/') + 1), location: `/in/${name}` })),
      { output: 'pdf', ...options },
      target,
      {
        onStatus(index, status) {
          statuses[index] = status;
        },
        onCombined,
        signal: stop.signal,
        ...watch,
      },
    );
  return { run, statuses, written, writeResult, files, picks, stop, onCombined };
}
const OUT = { folder: '/out' };

/** Holds work until the test lets it go on. */
function gate() {
  // The promise runs its callback at once, so the `open` returned below is already the resolver.
  // Opening before anybody waits is fine: the promise stays resolved.
  let open = () => {};
  const opened = new Promise<void>(resolve => {
    open = resolve;
  });
  return { open, opened };
}

test('numbers follow the list and skip what fails, whoever is ready first', async () => {
  const { run, statuses, written } = play(['a.pdf', 'b.pdf', 'c.pdf']);
  const slow = gate();
  // `numberPages` takes the file's page count and resolves to the number of pages counted before
  // it, once the files ahead are settled.
  const numbered = (pages: number, before?: Promise<void>) => async (watch: ProcessWatch) => {
    await before;
    return result(`from ${await watch.numberPages?.(pages)}`, pages);
  };
  work.set('a.pdf', numbered(3, slow.opened));
  work.set('b.pdf', async () => {
    throw new Error('abîmé');
  });
  // Lets `a.pdf` go on only when `c.pdf` has begun, so the batch must work on several files at
  // once or this test would hang.
  work.set('c.pdf', watch => {
    slow.open();
    return numbered(1)(watch);
  });
  await run(OUT, { headerFooter: DEFAULT_HEADER_FOOTER, batesNames: true });
  // `a.pdf` takes 3 pages after 0, which gives 1 to 3. `b.pdf` fails without taking any, so
  // `c.pdf` starts after 3 and gets 4.
  expect([...written]).toEqual([
    ['/out/VEXA-000001 - VEXA-000003.pdf', 'from 0'],
    ['/out/VEXA-000004.pdf', 'from 3'],
  ]);
  expect(statuses).toMatchObject([
    { state: 'done', numbered: { before: 0, pages: 3 } },
    { state: 'failed', error: 'abîmé' },
    { state: 'done', numbered: { before: 3, pages: 1 } },
  ]);
});

test('numbers are kept before a file is written, and go to no other one when that fails', async () => {
  const [first, second] = [
    { before: 0, pages: 3 },
    { before: 3, pages: 2 },
  ];
  const kept: number[] = [];
  const writeResult = async (_token: string, _folder: string, name: string): Promise<WrittenResult> => {
    // Runs at the moment of writing: the file's index must already be in `kept`, so `onNumbered`
    // has to be finished by then.
    expect(kept).toContain(name === 'a.pdf' ? 0 : 1);
    // The folder isn't lost, so the failure concerns `a.pdf` alone and `b.pdf` is still written.
    return name === 'a.pdf' ? { error: 'refusé', isFolderLost: false } : { name };
  };
  const { run, statuses } = play(['a.pdf', 'b.pdf'], { writeResult });
  const follower = gate();
  work.set('a.pdf', async watch => {
    expect(await watch.numberPages?.(3)).toBe(0);
    // The second goes on as soon as the first knows its pages.
    await follower.opened;
    return result('A', 3);
  });
  work.set('b.pdf', async watch => {
    expect(await watch.numberPages?.(2)).toBe(3);
    follower.open();
    return result('B', 2);
  });
  const onNumbered = async (index: number, numbered: TakenNumbers) => {
    expect(numbered).toEqual([first, second][index]);
    // Ends a turn later, so that a batch which didn't await this callback would write too early
    // and be noticed.
    await new Promise(resolve => setTimeout(resolve));
    kept.push(index);
  };
  await run(OUT, { headerFooter: DEFAULT_HEADER_FOOTER }, { onNumbered });
  // The numbers of `a.pdf` stay with it although writing failed: `b.pdf` has been numbered from 3
  // by then, and 0 to 2 are not given again.
  expect(statuses).toMatchObject([
    { state: 'failed', error: 'refusé', numbered: first },
    { state: 'done', numbered: second },
  ]);
});

test('a protected file that is to be signed takes no numbers', async () => {
  const { run, statuses, files } = play(['a.pdf', 'b.pdf']);
  files.set('/in/a.pdf', protectedByQpdf(emptyPdf(), '', ['256']));
  const numbered = async ({ numberPages }: ProcessWatch) => result(`from ${await numberPages?.(1)}`);
  for (const name of ['a.pdf', 'b.pdf']) work.set(name, numbered);
  await run(OUT, { headerFooter: DEFAULT_HEADER_FOOTER, signature: { reason: 'Accord' } });
  // `before: 0` for the second file is the proof: had the first taken its page, this would be 1.
  expect(statuses).toMatchObject([
    { state: 'failed', error: expect.stringContaining('Signature impossible sur un PDF protégé') },
    { state: 'done', numbered: { before: 0, pages: 1 } },
  ]);
});

test('after a stop, the numbers behind the last file that was written are free again', async () => {
  const { run, statuses, stop } = play(['a.pdf', 'b.pdf', 'c.pdf']);
  // Takes its numbers first, then ends only through the stop, with the signal's reason.
  const waits = async ({ signal, numberPages }: ProcessWatch) => {
    await numberPages?.(2);
    return new Promise<BatchResult>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
  };
  work.set('a.pdf', waits);
  work.set('b.pdf', async watch => {
    await watch.numberPages?.(1);
    return result('B');
  });
  work.set('c.pdf', waits);
  const onNumbered = vi.fn(async () => {});
  const running = run(OUT, { headerFooter: DEFAULT_HEADER_FOOTER }, { onNumbered });
  // All three must have their numbers and `b.pdf` must be written before the stop, or the outcome
  // would depend on timing.
  await vi.waitFor(() => expect([statuses[1]?.state, onNumbered.mock.calls.length]).toEqual(['done', 3]));
  stop.abort();
  await running;
  // `a.pdf` keeps its two numbers because `b.pdf` behind it was written with the next one. Nothing
  // was written after `c.pdf`, so its numbers are given back and its status no longer has
  // `numbered`.
  expect(statuses).toEqual([
    { state: 'stopped', numbered: { before: 0, pages: 2 } },
    expect.objectContaining({ state: 'done', numbered: { before: 2, pages: 1 } }),
    { state: 'stopped' },
  ]);
});

test('after a wrong password the user is asked again, before any question about another file', async () => {
  const { run, files } = play(['a.pdf', 'b.pdf']);
  for (const name of ['a.pdf', 'b.pdf']) {
    files.set(`/in/${name}`, protectedByQpdf(emptyPdf(), 'clé', ['256']));
    work.set(name, async (_watch, password) => {
      // Carries the password that was tried, if any; the question that follows says whether one
      // was wrong.
      if (password !== 'clé') throw new PasswordError(password);
      return result(name);
    });
  }
  const questions: string[] = [];
  await run(
    OUT,
    {},
    {
      async askPassword(name, isWrong) {
        questions.push(name);
        return isWrong ? 'clé' : 'cle';
      },
    },
  );
  // Either file may be asked about first, so the pairs are compared as a set. Questions that
  // alternate between the files would give `a.pdf,b.pdf` and fail.
  expect(new Set([questions.slice(0, 2).join(), questions.slice(2).join()])).toEqual(
    new Set(['a.pdf,a.pdf', 'b.pdf,b.pdf']),
  );
});

test('passwords are asked one at a time, and others go on meanwhile', async () => {
  const names = ['a.pdf', 'b.pdf', 'c.pdf', 'd.pdf', 'e.pdf', 'f.pdf', 'g.pdf'];
  const { run, statuses, written } = play(names);
  // Each locked file opens with its own name as password.
  const locked = (right: string) => async (_watch: ProcessWatch, password?: string) => {
    if (password !== right) throw new PasswordError(password);
    return result(`opened with ${right}`);
  };
  for (const name of names.slice(0, 5)) work.set(name, locked(name));
  work.set('f.pdf', async () => {
    throw new CertificateError();
  });
  const questions: string[] = [];
  const askPassword = vi.fn(async (name: string, isWrong: boolean) => {
    questions.push(`${name} ${isWrong}`);
    expect(askPassword.mock.results.filter(({ type }) => type === 'incomplete')).toHaveLength(1);
    // No answer is given until `g.pdf`, the last in the list, is done. If an open question held up
    // the other files, this would time out.
    await vi.waitFor(() => expect(statuses[6]?.state).toBe('done'));
    // `a.pdf` gets a wrong answer, then the right one. `b.pdf` gets a wrong one each time, and the
    // others get `null`, as when the user declines.
    if (name === 'a.pdf') return isWrong ? 'a.pdf' : 'x';
    return name === 'b.pdf' ? 'a.pdf' : null;
  });
  await run(OUT, {}, { askPassword });
  // Sorted, because the order of the files isn't fixed. `b.pdf` is given up after three wrong
  // answers.
  expect(questions.filter(question => /^[ab]/.test(question)).toSorted()).toEqual([
    'a.pdf false',
    'a.pdf true',
    'b.pdf false',
    'b.pdf true',
    'b.pdf true',
  ]);
  // Five questions for `a.pdf` and `b.pdf`, and one each for `c.pdf`, `d.pdf` and `e.pdf`: a
  // refusal isn't asked about again. The certificate error of `f.pdf` raises none, as no password
  // would help.
  expect(questions).toHaveLength(8);
  expect(written.get('/out/a.pdf')).toBe('opened with a.pdf');
  const passed = 'protégé par un mot de passe : passé (mot de passe non donné ou faux)';
  // A refused question and wrong answers end alike, with `isLocked` set.
  expect(statuses.slice(1, 5)).toEqual(Array(4).fill({ state: 'failed', error: passed, isLocked: true }));
  expect(statuses[5]).toMatchObject({ error: expect.stringContaining('certificat') });
});

test('a stop ends what is being worked on, and nothing else is begun', async () => {
  const names = Array.from({ length: 9 }, (_, number) => `${number}.pdf`);
  const { run, statuses, written, stop, onCombined } = play(names);
  for (const name of names.slice(1)) {
    // `1.pdf` can end only through the stop, so work is still going on when it comes.
    work.set(name, async ({ signal, numberPages }) => {
      if (name === '1.pdf')
        await new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
      await numberPages?.(1);
      return result(name);
    });
  }
  const running = run(OUT, { combine: true });
  await vi.waitFor(() => expect([statuses[0]?.state, statuses[2]?.state]).toEqual(['done', 'running']));
  stop.abort();
  await running;
  // Statuses are stored by index, so the length tells how far down the list the batch has got.
  const begun = statuses.length;
  expect(begun).toBeLessThan(9);
  // Even `0.pdf`, which was `done`, ends as stopped: its result was meant for the combined file,
  // which isn't made.
  expect(statuses).toEqual(Array(begun).fill({ state: 'stopped' }));
  expect(onCombined.mock.lastCall).toEqual([{ state: 'stopped' }]);
  expect(written.size).toBe(0);
});

test('a result made of a file that was cut short is to be checked, and not of one that a scanner has filled up', async () => {
  const { run, statuses, files } = play(['a.pdf', 'b.pdf']);
  // The zeros after `%%EOF` push the end mark far from the end of the file, and it must be found
  // all the same.
  files.set('/in/a.pdf', new TextEncoder().encode(`%PDF-1.7 startxref 9 %%EOF${'\0'.repeat(2000)}`));
  files.set('/in/b.pdf', new TextEncoder().encode('%PDF-1.7 b.p'));
  await run(OUT);
  expect(statuses).toMatchObject([
    { state: 'done', note: '', toCheck: '' },
    { state: 'done', toCheck: 'fichier d’origine incomplet : vérifiez le résultat' },
  ]);
});

test('of files of one name the first in the list keeps it', async () => {
  const { run, statuses, written } = play(['a/contrat.pdf', 'b/contrat.pdf']);
  const slow = gate();
  let calls = 0;
  // Both files share this entry, since `work` goes by name without the folder. The counter tells
  // the calls apart: the first waits for the second, and still gets the plain name.
  work.set('contrat.pdf', async () => {
    if (++calls === 1) await slow.opened;
    else slow.open();
    return result(`${calls}`);
  });
  await run(OUT);
  expect([...written.keys()]).toEqual(['/out/contrat.pdf', '/out/2 contrat.pdf']);
  expect(statuses[1]).toMatchObject({ name: '2 contrat.pdf', location: '/out/2 contrat.pdf' });
});

test('a folder that takes nothing more is not tried again, and each file says why', async () => {
  const names = Array.from({ length: 20 }, (_, number) => `${number}.pdf`);
  const writeResult = vi.fn(async () => ({ error: 'plus de place', isFolderLost: true }));
  const { run, statuses } = play(names, { writeResult });
  await run(OUT);
  expect(statuses).toEqual(Array(20).fill({ state: 'failed', error: 'plus de place' }));
  // Upper bounds instead of exact counts, because files that are already in work when the folder
  // is lost may still try. The remaining ones get the same error without being processed.
  expect(writeResult.mock.calls.length).toBeLessThan(5);
  expect(vi.mocked(processPdf).mock.calls.length).toBeLessThan(9);
});

test('the user says where each result goes, in the order of the list', async () => {
  const { run, statuses, written, picks } = play(['a.pdf', 'b.pdf', 'c.pdf']);
  const slow = gate();
  work.set('a.pdf', async () => {
    await slow.opened;
    return result('A1|A2');
  });
  work.set('c.pdf', async () => {
    slow.open();
    return result('C');
  });
  // Two answers for three files: the third finds none left, which counts as a cancelled dialog.
  picks.push('/x/Un.tif', '/y/Deux.tif');
  await run('askEach', { output: 'tif1' });
  // The chosen name goes to the first file of a result; its second page lies beside it under a
  // name made from the source. `c.pdf` was ready before `a.pdf` and yet doesn't get the first
  // answer.
  expect([...written]).toEqual([
    ['/x/Un.tif', 'A1'],
    ['/x/a - page 2.tif', 'A2'],
    ['/y/Deux.tif', 'b.pdf'],
  ]);
  expect(statuses).toMatchObject([
    { name: 'Un.tif et 1 autre(s)', location: '/x/Un.tif' },
    { name: 'Deux.tif' },
    { state: 'failed', error: 'non enregistré (Enregistrer sous annulé)' },
  ]);
});

test('what goes by mail comes in the order of the list, and lies in no folder', async () => {
  const { run, statuses, writeResult } = play(['a.pdf', 'b.pdf']);
  const slow = gate();
  work.set('a.pdf', async () => {
    await slow.opened;
    return result('A');
  });
  work.set('b.pdf', async () => {
    slow.open();
    return result('B');
  });
  const produced = await run('mail');
  expect(produced.map(({ name }) => name)).toEqual(['a.pdf', 'b.pdf']);
  // Compared in full: the location is empty because there is no file on disk to open.
  expect(statuses[0]).toEqual({
    state: 'done',
    name: 'a.pdf',
    location: '',
    note: 'joint à l’e-mail',
    toCheck: '',
    pageCount: 1,
  });
  expect(writeResult).not.toHaveBeenCalled();
});

test('results are put together in the order of the list; when that fails, so do they', async () => {
  const { run, statuses, written, onCombined } = play(['a.pdf', 'b.pdf', 'c.pdf']);
  work.set('b.pdf', async () => {
    throw new Error('abîmé');
  });
  work.set('c.pdf', async () => ({ ...result('c'), missing: ['1 page illisible'], removedTexts: ['Dupont'] }));
  const joined: string[] = [];
  // Answers the first run alone. It records the parts with their removed texts, which the
  // combining step needs to know of.
  vi.mocked(combineResults).mockImplementationOnce(async (_platform, parts: readonly CombinedPart[]) => {
    joined.push(...parts.flatMap(({ name, removedTexts = [] }) => [name, ...removedTexts]));
    return result('all', 2);
  });
  const security = { userPassword: 'x', ownerPassword: '', permissions: {} } as BatchOptions['security'];
  await run(OUT, { combine: true, pdfa: '2b', security, prefix: 'P ' });
  // `b.pdf` has failed and is left out, while the text removed from `c.pdf` is handed on with its
  // part.
  expect(joined).toEqual(['a.pdf', 'c.pdf', 'Dupont']);
  // PDF/A and protection are withheld from the single files when they are to be combined.
  expect(vi.mocked(processPdf).mock.lastCall?.[2]).toMatchObject({ pdfa: undefined, security: undefined });
  expect([...written]).toEqual([['/out/P Lot combiné.pdf', 'all']]);
  // One failed file is `b.pdf`; the one to be checked is `c.pdf`, because of its `missing` entry.
  const toCheck = '1 fichier en erreur n’y est pas · 1 des fichiers réunis sont à vérifier';
  expect(onCombined.mock.lastCall).toMatchObject([{ state: 'done', location: '/out/P Lot combiné.pdf', toCheck }]);
  expect(statuses[2]).toMatchObject({ state: 'done', name: '(réuni)', location: '', toCheck: '1 page illisible' });

  // The second run uses the same `work` and overwrites the same statuses. `a.pdf` and `c.pdf` were
  // processed well but take over the error of combining, while `b.pdf` keeps its own.
  vi.mocked(combineResults).mockRejectedValueOnce(new Error('trop grand'));
  await run(OUT, { combine: true });
  const failed = { state: 'failed', error: 'trop grand' };
  expect(onCombined.mock.lastCall).toEqual([failed]);
  expect(statuses).toEqual([failed, { state: 'failed', error: 'abîmé' }, failed]);
});
