import { chmodSync, existsSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { Identity } from '../../../test/fixtures/authority';
import { type Answer, startSecureServer } from '../../../test/localServer';
import { compileProgram, newAuthority, newMaker, sign, trust } from '../../../test/signedProgram';
import { systemTemporaryFolder, temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { runWindowsTool } from '../../../test/windowsTool';
import { logError } from '../journal/errorLog';
import type { RunTool } from '../tools/runTool';
import { ToolError } from '../tools/toolError';
import { returnMark } from './returnMark';
import { createUpdateService, type UpdateService } from './updateService';

vi.mock(import('../journal/errorLog'), async original => ({ ...(await original()), logError: vi.fn() }));
beforeEach(() => void vi.mocked(logError).mockClear());

const publisher = 'Éditeur';

/** A program of Windows by its first bytes, and a script for the system on which the tests run. It notes how it was run. */
const installer = (version = '99.1', by = publisher) =>
  `MZ=\necho "$@" > ran\n# by ${by}, version ${version}${'\n'.padEnd(300_000, '#')}`;

let sessionEnds = false;
/** As the helper program: here the signature is what the file says of itself. */
const judge = vi.fn<RunTool>(async (_command, [, file = ''] = [], { signal } = {}) => {
  signal?.throwIfAborted();
  const [, by, version] = /# by (.*), version (.*)/.exec(readFileSync(file, 'utf8')) ?? [];
  return { code: 0, data: { trusted: by !== undefined, publisher: by, version, sessionEnds }, stdout: '' };
});

interface Play {
  /** Of the server. */
  check?: object;
  file?: Answer;
  runTool?: RunTool;
  awaited?: AbortSignal;
}

async function playUpdates({
  check,
  file = sends(installer()),
  runTool = judge,
  awaited = new AbortController().signal,
}: Play = {}) {
  const temporary = systemTemporaryFolder();
  const answers = { check, file };
  const { address, asked } = await startSecureServer((request, response, body) => {
    if (!request.url?.startsWith('/api')) return answers.file(request, response, body);
    const latest = { ok: true, latest: '99.1', upToDate: false, url: `${address}/v/Setup%2099.exe` };
    return response.end(JSON.stringify({ ...latest, ...answers.check }));
  });
  const needs = { server: address, publisher, profile: temporaryFolder(), runTool, awaited };
  const folder = join(temporary, 'ostrel-pdf-mise-a-jour');
  return {
    answers,
    folder,
    profile: needs.profile,
    files: () => (existsSync(folder) ? readdirSync(folder) : []),
    transfers: () => asked.filter(question => question.includes('/v/')).length,
    start: () => createUpdateService(needs),
  };
}

const sends =
  (content: string | Uint8Array, status = 200, headers = {}): Answer =>
  (_, response) =>
    response.writeHead(status, { 'Content-Length': Buffer.byteLength(content), ...headers }).end(content);

const download = (service: UpdateService) => service.downloadUpdate(() => {});

test('all who ask at once get one installer', async () => {
  const { start, transfers } = await playUpdates();
  const service = start();
  const seen = [vi.fn(), vi.fn()];
  service.prefetchUpdate(await service.checkUpdates());
  expect(await Promise.all(seen.map(listen => service.downloadUpdate(listen)))).toEqual([
    { version: '99.1' },
    { version: '99.1' },
  ]);
  expect(await download(service)).toEqual({ version: '99.1' });
  expect(transfers()).toBe(1);
  const size = Buffer.byteLength(installer());
  for (const listen of seen) expect(listen).toHaveBeenLastCalledWith(size, size);
});

testWith.scripts('the installer runs after the program, and starts it again for who wants the update now', async () => {
  const { start, folder, profile } = await playUpdates();
  const service = start();
  await download(service);
  await service.requestRestart();
  // The system refuses it: the program has to come back by itself.
  expect(await service.installPendingUpdate(false, ['/Acte.pdf'])).toBe('seen');
  const comesBack = () => returnMark(profile).take();
  expect([1, 2].map(comesBack)).toEqual([{ documents: ['/Acte.pdf'], missed: '99.1' }, {}]);

  chmodSync(join(folder, 'Setup-99.exe'), 0o700);
  const ran = join(folder, 'ran');
  const lineOfRun = () => vi.waitFor(() => readFileSync(ran, 'utf8').match(/.+\n/)?.[0] ?? Promise.reject());
  expect(await service.installPendingUpdate()).toBe(undefined);
  expect(await lineOfRun()).toBe('--updated /S --force-run\n');
  rmSync(ran);
  service.keepRunning();
  expect(await service.installPendingUpdate()).toBe(undefined);
  expect(await lineOfRun()).toBe('--updated /S\n');
  rmSync(ran);
  // One that waited for prints without a window waits on, whoever starts it.
  expect(await service.installPendingUpdate(true)).toBe(undefined);
  expect(await lineOfRun()).toBe('--updated /S --force-run\n');
  expect([1, 2].map(comesBack)).toEqual([{ isUnseen: true }, {}]);
});

test.each(['{"at":0}', `{"at":${Date.now() + 3_600_000},"documents":["/Acte.pdf"]}`, '[]'])(
  'an update of another time lets the program come with its window, and nothing open: %s',
  mark => {
    const profile = temporaryFolder();
    writeFileSync(join(profile, 'relance-arriere-plan.json'), mark);
    expect(returnMark(profile).take()).toEqual({});
    expect(readdirSync(profile)).toEqual([]);
  },
);

test.each<[string, Play, RegExp]>([
  ['of somebody else', { file: sends(installer('99.1', 'Autre')) }, /n’est pas signé par Éditeur/],
  ['of an old version', { file: sends(installer('0.0.1')) }, /n’est pas celui de la version 99.1/],
  ['without signature', { file: sends('MZ') }, /n’est pas signé par Éditeur/],
  ['that is a page', { file: sends('<html>') }, /n’est pas un installeur/],
  ['that has gone', { file: sends('', 404) }, /a répondu « 404 »/],
  ['that lies elsewhere', { file: sends('', 302, { Location: '/v/autre.exe' }) }, /a répondu « 302 »/],
  ['of another server', { check: { url: 'https://example.org/Setup.exe' } }, /Lien de mise à jour refusé/],
  ['of another kind', { check: { url: 'https://127.0.0.1/Setup.msi' } }, /Lien de mise à jour refusé/],
  [
    'that breaks off',
    { file: (_, response) => response.writeHead(200).write('MZ', () => response.destroy()) },
    /interrompu/,
  ],
  [
    'that nobody can check',
    { runTool: () => Promise.reject(new ToolError('absent', 'introuvable')) },
    /n’a pas pu être vérifiée/,
  ],
])('an installer %s is not used', async (_case, play, reason) => {
  const service = (await playUpdates(play)).start();
  await expect(download(service)).rejects.toThrow(reason);
  await expect(service.requestRestart()).rejects.toThrow('Aucune mise à jour téléchargée.');
  expect(await service.installPendingUpdate()).toBe(undefined);
});

test.each([
  [{ upToDate: true }, true],
  [{ latest: '0.0.9' }, true],
  [{ latest: null, url: null, upToDate: null }, null],
  [{ url: null }, false],
])('where the server says %o nothing is received', async (check, upToDate) => {
  const { start, transfers } = await playUpdates({ check });
  const service = start();
  expect(await service.checkUpdates()).toMatchObject({ upToDate });
  await expect(download(service)).rejects.toThrow('Aucune nouvelle version à installer.');
  expect(transfers()).toBe(0);
});

test('a server that keeps no version back need not say so', async () => {
  const service = (await playUpdates({ check: { upToDate: undefined } })).start();
  expect(await download(service)).toEqual({ version: '99.1' });
});

test('where the temporary folder takes nothing, the user learns which one', async () => {
  const { start, folder } = await playUpdates();
  const noFolder = join(folder, '../fichier');
  writeFileSync(noFolder, '');
  vi.stubEnv(process.platform === 'win32' ? 'TEMP' : 'TMPDIR', noFolder);
  await expect(download(start())).rejects.toThrow(/« .*fichier.* » est plein, ou refuse/);
});

test('what has come before a download was cancelled is not asked for again, even after a new start', async () => {
  const whole = Buffer.from(installer());
  const half = whole.length >> 1;
  const { start, files, folder } = await playUpdates({
    file({ headers: { range } }, response) {
      const from = Number(/\d+/.exec(range ?? '')?.[0] ?? 0);
      response.writeHead(range ? 206 : 200, { ETag: '"a"', 'Content-Length': whole.length - from });
      if (range) response.end(whole.subarray(from));
      else response.write(whole.subarray(0, half));
    },
  });
  const first = start();
  const cancelled = download(first);
  const part = join(folder, 'Setup-99.exe.part');
  await vi.waitUntil(() => existsSync(part) && statSync(part).size);
  first.cancelDownload();
  await expect(cancelled).rejects.toThrow('Téléchargement annulé.');
  expect(files()).toEqual(['Setup-99.exe.part']);

  expect(await download(start())).toEqual({ version: '99.1' });
  expect(files()).toEqual(['Setup-99.exe']);
  expect(readFileSync(join(folder, 'Setup-99.exe'), 'utf8')).toBe(installer());
});

test('the next start uses the installer that is there, unless it is of another version', async () => {
  const { start, transfers, answers } = await playUpdates();
  await download(start());
  await download(start());
  expect(transfers()).toBe(1);

  Object.assign(answers, { check: { latest: '99.2' }, file: sends(installer('99.2')) });
  expect(await download(start())).toEqual({ version: '99.2' });
  expect(transfers()).toBe(2);
});

test('a refused version is tried again only when the user asks', async () => {
  const { start, transfers, answers } = await playUpdates({ file: sends(installer('1')) });
  await expect(download(start())).rejects.toThrow();
  const service = start();
  service.prefetchUpdate(await service.checkUpdates());
  answers.file = sends(installer());
  expect(await download(service)).toEqual({ version: '99.1' });
  expect(transfers()).toBe(2);
  expect(logError).toHaveBeenCalledTimes(1);
});

test('an installer that has changed since it was checked does not run, whatever its size and date', async () => {
  const { start, folder, files } = await playUpdates();
  const service = start();
  await download(service);
  const file = join(folder, 'Setup-99.exe');
  const { mtime } = statSync(file);
  writeFileSync(file, installer().replace('ran', 'bad'));
  utimesSync(file, mtime, mtime);
  await expect(service.requestRestart()).rejects.toThrow('a été modifié depuis son contrôle');
  expect(files()).toEqual([]);

  await download(service);
  rmSync(file);
  await expect(service.requestRestart()).rejects.toThrow('n’a pas pu être vérifiée');
});

testWith.windows('on Windows, only what the publisher has signed runs, and nobody changes it meanwhile', async () => {
  const built = temporaryFolder();
  const program = compileProgram(built, '99.1');
  const [known, unknown] = [newAuthority('Autorité'), newAuthority('Autorité')];
  trust(known);
  const signed = (authority: Identity) => readFileSync(sign(program, newMaker(publisher, authority), authority));
  const seen = vi.fn();
  const { start, folder, answers } = await playUpdates({
    file: sends(signed(unknown)),
    async runTool(...given) {
      const answer = await runWindowsTool(...given);
      seen(answer.data);
      return answer;
    },
  });
  const service = start();
  await expect(download(service)).rejects.toThrow(/n’est pas signé par Éditeur/);
  answers.file = sends(signed(known));
  await download(service);
  await service.requestRestart();
  const file = join(folder, 'Setup-99.exe');
  seen.mockImplementation(() => expect(() => writeFileSync(file, 'other')).toThrow(/EBUSY|EPERM/));
  expect(await service.installPendingUpdate()).toBe(undefined);
  expect(seen).toHaveBeenCalledTimes(3);
  await expect
    .poll(() => existsSync(join(folder, 'ran')) && readFileSync(join(folder, 'ran'), 'utf8'))
    .toBe('--updated /S --force-run\n');
});

test.each([
  ['the user is leaving Windows', { isLeaving: true }],
  ['the program has been started again', { awaited: AbortSignal.abort() }],
])(
  'nothing is installed while %s, and the installer stays',
  async (_case, { isLeaving = false, awaited }: { isLeaving?: boolean; awaited?: AbortSignal }) => {
    sessionEnds = isLeaving;
    onTestFinished(() => {
      sessionEnds = false;
    });
    const { start, files } = await playUpdates(awaited && { awaited });
    const service = start();
    await download(service);
    await service.requestRestart();
    expect(await service.installPendingUpdate()).toBe(undefined);
    expect(files()).toEqual(['Setup-99.exe']);
  },
);
