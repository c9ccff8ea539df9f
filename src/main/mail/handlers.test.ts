import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { selectInFolder } from '../system/openWithSystem';
import type { RunTool } from '../tools/runTool';
import { createMailHandlers } from './handlers';

vi.mock('../system/openWithSystem');

beforeEach(() => {
  const folder = temporaryFolder();
  for (const name of ['TMPDIR', 'TEMP']) vi.stubEnv(name, folder);
  onTestFinished(() => void vi.unstubAllEnvs());
});

const bytes = new TextEncoder().encode('%PDF');

/** What the mail program was given, with the content of its files. */
function play(mapi = 0) {
  const messages: { files: [name: string, content: string][]; subject?: string | undefined }[] = [];
  const runTool: RunTool = async (_command, _args, { env } = {}) => {
    const paths = env?.OSTREL_MAIL_PATH?.split('\n') ?? [];
    messages.push({
      files: paths.map(path => [basename(path), readFileSync(path, 'utf8')]),
      subject: env?.OSTREL_MAIL_SUBJECT,
    });
    return { code: 0, data: { mapi }, stdout: '' };
  };
  const { mailDocument, mailDocuments } = createMailHandlers(runTool);
  if (!mailDocument || !mailDocuments) throw new Error('missing');
  const caller = undefined as never;
  return {
    messages,
    one: (name: string, extras: Parameters<typeof mailDocument>[3] = {}) => mailDocument(caller, name, bytes, extras),
    several: (...names: string[]) =>
      mailDocuments(
        caller,
        names.map(name => ({ name, bytes })),
        {},
      ),
  };
}

test.each([
  ['Devis 12/2024.pdf', {}, 'Devis 12_2024.pdf', 'Devis 12_2024'],
  ['Plan.pdf', { tiff: true }, 'Plan.tif', 'Plan'],
  ['... .', { subject: 'Bonjour' }, 'Document.pdf', 'Bonjour'],
  ['a\nb\u202efdp.exe', {}, 'a_bfdp.exe.pdf', 'a_bfdp.exe'],
  ['nul', {}, '_nul.pdf', '_nul'],
  ['Compte rendu'.repeat(99), {}, `${'Compte rendu'.repeat(10)}.pdf`, 'Compte rendu'.repeat(10)],
])('%j is attached under a name that every system takes', async (given, extras, name, subject) => {
  const { one, messages } = play();
  expect(await one(given, extras)).toEqual({ result: 'sent', name });
  expect(messages).toEqual([{ files: [[name, '%PDF']], subject }]);
});

test('the files of one message have names of their own', async () => {
  const { several, messages } = play();
  const names = ['Rapport.pdf', 'rapport (2).pdf', 'x.jpg'];
  expect(await several('Rapport.PDF', 'rapport.pdf', 'x.JPG')).toEqual({ result: 'sent', names });
  expect(messages).toEqual([{ files: names.map(name => [name, '%PDF']), subject: 'Rapport, rapport (2), x' }]);
  expect(await several()).toEqual({ result: 'cancelled', names: [] });
  expect(messages.length).toBe(1);
});

test('without a mail program the user sees the file', async () => {
  expect(await play(2).one('a.pdf')).toEqual({ result: 'unavailable', name: 'a.pdf' });
  const [path = ''] = vi.mocked(selectInFolder).mock.lastCall ?? [];
  expect(readFileSync(path, 'utf8')).toBe('%PDF');
});

test('what isn’t sent leaves no copy, and a failure says why', async () => {
  const { one, messages } = play();
  await expect(one('a.pdf', { body: 'x'.repeat(40_000) })).rejects.toThrow('trop long');
  expect((await play(1).one('a.pdf')).result).toBe('cancelled');
  const top = join(tmpdir(), 'Ostrel PDF', 'envoi');
  expect([existsSync(top), readdirSync(top), messages]).toEqual([true, [], []]);

  rmSync(tmpdir(), { recursive: true });
  expect((await one('a.pdf')).result).toBe('sent');
  const file = join(tmpdir(), 'fichier');
  writeFileSync(file, '');
  for (const name of ['TMPDIR', 'TEMP']) vi.stubEnv(name, file);
  await expect(one('a.pdf')).rejects.toThrow('dossier temporaire');
});
