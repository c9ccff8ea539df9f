import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Worker } from 'node:worker_threads';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { testWith } from '../../../test/testWith';
import { note } from '../journal/journal';
import { runTool, runToolSync } from './runTool';
import { startTool } from './startTool';
import { toolData } from './toolAnswer';
import { toolUserError } from './toolError';

vi.mock(import('../journal/journal'), async original => ({ ...(await original()), note: vi.fn() }));

/** Elsewhere than on Windows. */
const testScripts = testWith.scripts;
const isWindows = process.platform === 'win32';

/** The threads that were started; `first` runs in each before its own code. */
const threads = vi.hoisted(() => ({ started: [] as Worker[], first: '', refused: false }));
vi.mock(import('node:worker_threads'), async original => {
  const module = await original();
  class WatchedWorker extends module.Worker {
    constructor(code: string, options: object) {
      if (threads.refused) throw new Error('ERR_WORKER_INIT_FAILED');
      super(threads.first + code, options);
      threads.started.push(this);
    }
  }
  return { ...module, Worker: WatchedWorker as typeof Worker };
});

const folder = mkdtempSync(join(tmpdir(), 'ostrel-tools-'));
afterAll(() => rmSync(folder, { recursive: true }));
beforeEach(() => {
  vi.mocked(note).mockClear();
  Object.assign(threads, { started: [], first: '', refused: false });
});

/** A helper program that does this. */
let programs = 0;
function program(script: string, mode = 0o755, interpreter = process.execPath) {
  const path = join(folder, `outil-${++programs}${isWindows ? '.js' : ''}`);
  writeFileSync(path, `#!${interpreter}\n${script}`, { mode });
  return path;
}
/** As a wrong access to memory does. */
const CRASH = isWindows ? 'process.exit(0xc0000005 | 0)' : 'process.kill(process.pid)';
const noted = () => vi.mocked(note).mock.calls.map(([level, category, text]) => `${level} ${category} ${text}`);
/** One that has ended without anyone asking how is still listed, as "Z". */
const isRunning = (pid: number) =>
  /^[^Z]/.test(spawnSync('ps', ['-o', 'stat=', '-p', String(pid)], { encoding: 'utf8' }).stdout);

test.each([
  ['an object after progress lines', `console.log('@pret\\r\\n{"a":\\n1}\\n@fin')`, { a: 1 }, 'INFO .* · code 0 · '],
  [
    'a failure',
    `console.log('{"error":"' + 'é'.repeat(500) + '"}'); process.exitCode = 1`,
    /^é{500}$/,
    'AVERT .* · code 1 \\(échec : é{300}\\) · ',
  ],
  ['a failure without a reason', `console.log('[]'); process.exitCode = 1`, /de façon inattendue/, '\\(échec : \\?\\)'],
  [
    'another exit code',
    `console.log('{"error":"x"}'); process.exitCode = 2`,
    /inattendue \(code 2\) : x$/,
    'AVERT .* · réponse inattendue · .* · ostrel-outils essai : ',
  ],
  ['nothing', '', /inattendue \(code 0\)$/, 'réponse inattendue'],
  ['a number', 'console.log(12)', /inattendue \(code 0\)$/, 'réponse inattendue'],
  ['a crash', `console.log('{}'); ${CRASH}`, /arrêt brutal/, 'AVERT .* · arrêt brutal · '],
])('a program that answers %s', async (_case, script, expected, line) => {
  const exe = program(script);
  for (const run of [runTool, runToolSync]) {
    vi.mocked(note).mockClear();
    const outcome = await Promise.resolve()
      .then(() => run('essai', [], { exe }))
      .then(toolData)
      .catch(error => error.message);
    if (expected instanceof RegExp) expect(outcome).toMatch(expected);
    else expect(outcome).toEqual(expected);
    // A busy computer may add that the start took long.
    expect(noted().filter(note => !note.includes('lancement retenu'))).toEqual([expect.stringMatching(line)]);
  }
});

test('arguments, environment and input arrive as they are, and nothing else ever shows them', async () => {
  const exe = program(`
    let input = '';
    process.stdin.on('data', text => (input += text)).on('end', () =>
      console.log(JSON.stringify([process.argv.slice(2), process.env.OSTREL_ESSAI, process.env.PATH, input])));`);
  const args = ['--titre', 'été "secret" $(id) & \\', ''];
  const secrets = { env: { OSTREL_ESSAI: 'secret\n2' }, input: 'mot secret' };
  const { data } = await runTool('essai', args, { exe, ...secrets });
  expect(data).toEqual([['essai', ...args], 'secret\n2', process.env.PATH, 'mot secret']);
  expect((await runTool('essai', args, { exe })).data).toEqual([['essai', ...args], null, process.env.PATH, '']);

  const failing = program('process.exitCode = 3');
  const refused = ['secret\0'];
  for (const run of [
    () => runTool('essai', args, { exe: failing, ...secrets }),
    () => runTool('essai', refused, { exe, ...secrets }),
    async () => runToolSync('essai', refused, { exe }),
  ]) {
    const error = await run().catch(error => error);
    expect(error).toMatchObject({ name: 'ToolError' });
    expect(JSON.stringify([error.stack, error.cause])).not.toContain('secret');
  }
  expect(noted()).toHaveLength(5);
  expect(noted().join()).not.toContain('secret');
});

test('progress lines and characters arrive whole, however the output is cut', async () => {
  const exe = program(`
    const bytes = Buffer.from('@pret\\r\\n@page é\\n{"nom":"€"}\\n@sans fin');
    let at = 0;
    const next = () => at < bytes.length && process.stdout.write(bytes.subarray(at, ++at), () => setTimeout(next, 2));
    next();`);
  const signals: string[] = [];
  const { data } = await runTool('essai', [], { exe, onSignal: signal => signals.push(signal) });
  expect(data).toEqual({ nom: '€' });
  expect(signals).toEqual(['pret', 'page é']);
});

testScripts('a dialog must show in time; from then on the user has his own', async () => {
  const run = (script: string, timeout: number) => {
    // The shell starts at once, even on a busy computer.
    const exe = program(script, 0o755, '/bin/sh');
    return runTool('boite', [], { exe, readyTimeout: 5000, timeout }).catch(error => error.message);
  };
  expect(
    await Promise.all([
      run('echo @pret; sleep 6; echo {}', 60_000),
      run('echo @pret; sleep 6; echo {}', 0),
      run('exec sleep 99', 60_000),
      run('echo @pret; exec sleep 99', 1000),
    ]),
  ).toEqual([
    expect.objectContaining({ code: 0 }),
    expect.objectContaining({ code: 0 }),
    'ostrel-outils boite : pas de boîte affichée en 5 s',
    'ostrel-outils boite : pas de réponse en 1 s',
  ]);
});

testScripts(
  'a program that works may take its time as long as it says something, and its dialog has no limit',
  async () => {
    // The shell starts at once, even on a busy computer.
    const run = (script: string) =>
      runTool('imprimer', [], { exe: program(script, 0o755, '/bin/sh'), silence: 3000 }).catch(error => error.message);
    expect(
      await Promise.all([
        run('for sheet in 1 2 3 4; do sleep 1; echo @feuille; done; echo {}'),
        run('echo @pret; sleep 4; echo @ferme; echo {}'),
        run('echo @pret; echo @ferme; exec sleep 99'),
      ]),
    ).toEqual([
      expect.objectContaining({ code: 0 }),
      expect.objectContaining({ code: 0 }),
      'ostrel-outils imprimer : pas de réponse en 3 s',
    ]);
  },
);

test('a program that closes its output and lives on is ended', async () => {
  const exe = program(`console.log('{}'); require('fs').closeSync(1); setTimeout(() => {}, 99_000)`);
  const limits = { exe, timeout: 500 };
  await expect(runTool('essai', [], limits)).rejects.toThrow('pas de réponse en 1 s');
  expect(() => runToolSync('essai', [], limits)).toThrow('pas de réponse en 1 s');
});

test.each([
  ['reads none of 20 MB', 'console.log("[]")', 'x'.repeat(20e6), 2],
  ['answers with 20 MB in one line', 'console.log(JSON.stringify(["é".repeat(10e6)]))', undefined, 10e6 + 4],
  [
    'leaves a program behind that holds its output open',
    `require('child_process').spawn('sleep', ['90'], { stdio: 'inherit', detached: true }).unref(); console.log('[]')`,
    undefined,
    2,
  ],
])('a program that %s has answered', async (_case, script, input, length) => {
  const { data } = await runTool('essai', [], { exe: program(script), timeout: 60_000, ...(input && { input }) });
  expect(JSON.stringify(data)).toHaveLength(length);
});

testScripts.each([
  ['missing', () => join(folder, 'absent'), 'introuvable', 'est introuvable'],
  [
    'whose interpreter is missing',
    () => {
      const path = program('');
      writeFileSync(path, '#!/absent');
      return path;
    },
    'lancement impossible \\(ENOENT\\)',
    'est introuvable',
  ],
  ['that the system refuses', () => program('', 0o644), 'lancement impossible \\(EACCES\\)', 'n’a pas pu démarrer'],
])('a program %s fails, also when it is to stay open', async (_case, path, reason, told) => {
  const exe = path();
  const failures = [
    await runTool('essai', [], { exe }).catch(error => error),
    await Promise.resolve()
      .then(() => runToolSync('essai', [], { exe }))
      .catch(error => error),
    await new Promise((_resolve, reject) => startTool('essai', [], { exe }).once('error', reject)).catch(
      error => error,
    ),
  ];
  for (const failure of failures) {
    expect(failure.message).toMatch(new RegExp(`^ostrel-outils essai : .*${reason}`));
    expect(toolUserError(failure).message).toContain(told);
  }
  expect(noted()).toEqual(failures.map(({ message }) => expect.stringContaining(message)));
});

testScripts('the system holds up a process: the core goes on, and the time counts from its creation', async () => {
  threads.first = `
    const processes = require('node:child_process');
    const { spawn } = processes;
    processes.spawn = (...given) => {
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 4100);
      return spawn(...given);
    };`;
  let longestPause = 0;
  let last = performance.now();
  const beat = setInterval(() => {
    longestPause = Math.max(longestPause, performance.now() - last);
    last = performance.now();
  }, 5);
  // The shell starts at once, even on a busy computer.
  const exe = program('echo {}', 0o755, '/bin/sh');
  expect(await runTool('essai', [], { exe, timeout: 4000 })).toMatchObject({ code: 0 });
  clearInterval(beat);
  expect(longestPause).toBeLessThan(4000);
  expect(noted()[0]).toMatch(
    /^AVERT programme outil-\d+ essai · lancement retenu [\d,]+ s par Windows \(antivirus ou contrôle du programme\)$/,
  );
});

testScripts('threads that die fail their runs and leave no process; the next run is sound', async () => {
  const exe = program(`console.log('@' + process.pid); setTimeout(() => {}, 1e5)`);
  const pids: number[] = [];
  const runs = [1, 2].map(() => runTool('essai', [], { exe, onSignal: pid => pids.push(Number(pid)) }));
  const ended = Promise.allSettled(runs);
  await vi.waitFor(() => expect(pids).toHaveLength(2));
  for (const thread of threads.started) thread.terminate();
  for (const run of await ended) {
    expect(run).toMatchObject({ reason: { reason: 'launch', message: expect.stringContaining('(EWORKER)') } });
  }
  await vi.waitFor(() => expect(pids.filter(isRunning)).toEqual([]));
  expect(await runTool('essai', [], { exe: program('console.log("{}")') })).toMatchObject({ code: 0 });
});

test('without a thread the core creates the process itself', async () => {
  threads.refused = true;
  const exe = program(`process.stdin.on('data', text => console.log(JSON.stringify([String(text)])))`);
  expect((await runTool('essai', [], { exe, input: 'é' })).data).toEqual(['é']);
});

test('a program kept open answers line by line until it is stopped', async () => {
  const exe = program(`process.stdin.on('data', text => process.stdout.write('OK ' + text))`);
  const tool = startTool('signer', [], { exe });
  const ended = new Promise(resolve => tool.once('exit', (...end) => resolve(end)));
  const lines = tool.stdout[Symbol.asyncIterator]();
  for (const request of ['é\n', 'b\n']) {
    tool.stdin.write(request);
    expect((await lines.next()).value).toBe(`OK ${request}`);
  }
  tool.kill();
  expect(await ended).toEqual([null, 'SIGKILL']);
  expect(noted()).toEqual([expect.stringMatching(/^INFO programme outil-\S+ signer · arrêté \(SIGKILL\) · /)]);
  tool.stdin.write('too late\n');

  const next = startTool('signer', [], { exe });
  next.stdin.end();
  await new Promise(resolve => next.once('exit', resolve));
  expect(noted()[1]).toMatch(/signer · code 0 · /);
});
