import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, vi } from 'vitest';
import { installMailProgram } from '../../../../../test/mailProgram';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import { runWindowsTool } from '../../../../../test/windowsTool';
import { mailFiles } from '../../../mail/mailFiles';
import type { RunTool } from '../../runTool';

const test = testWith.windows;
const register = process.platform === 'win32' ? installMailProgram(afterAll) : () => {};

/** What the mail program answers, and what it was given. */
function play(mapi = 0, more: Record<string, string> = {}) {
  const file = join(temporaryFolder(), 'message.txt');
  const runTool: RunTool = (command, args, options) =>
    runWindowsTool(command, args, {
      ...options,
      env: { ...options?.env, OSTREL_TEST_MAIL: file, OSTREL_TEST_MAPI: String(mapi), ...more },
    });
  return { runTool, received: () => (existsSync(file) ? readFileSync(file, 'utf8').split('\n') : []) };
}

/** What comes of a message with such an attachment, and what the mail program has received. */
async function mail(name: string, mapi = 0) {
  const { runTool, received } = play(mapi);
  const to = [{ name: 'Zoé', address: 'zoe@a.fr' }];
  const paths = [`C:\\Envoi\\${name}`, 'C:\\b.pdf'];
  return [await mailFiles(paths, 'L’été\u202f: 5 €', { body: 'Un\nDeux', to }, runTool), received()];
}

const message = (name: string, space = '\u202f') => [
  ...['0 9 1 2', `L’été${space}: 5 €`, 'Un\r', 'Deux', '1', 'Zoé', 'SMTP:zoe@a.fr'],
  ...['-1', name, `C:\\Envoi\\${name}`, '-1', 'b.pdf', 'C:\\b.pdf', 'closed', ''],
];

test('the message comes whole to the mail program, whose answer counts', async () => {
  register('modern');
  const name = 'Été à Αθήνα 🙂.pdf';
  expect(await Promise.all([1, 2].map(mapi => mail(name, mapi)))).toEqual([
    ['cancelled', message(name)],
    ['unavailable', message(name)],
  ]);
});

test('a mail program without Unicode gets what it can write', async () => {
  register('old');
  expect(await Promise.all([mail('Été.pdf'), mail('Αθήνα.pdf')])).toEqual([
    ['sent', message('Été.pdf', '\u00a0')],
    ['unavailable', []],
  ]);
});

test('a message that is being written outlives the program', async () => {
  register('modern');
  const closed = join(temporaryFolder(), 'closed');
  const { runTool, received } = play(0, { OSTREL_TEST_MAIL_CLOSED: closed });
  const core = new AbortController();
  const env = { OSTREL_MAIL_PATH: 'C:\\a.pdf', OSTREL_MAIL_NAME: 'a.pdf' };
  const run = runTool('courriel', [], { timeout: 0, env, signal: core.signal });
  await vi.waitUntil(() => received().includes('C:\\a.pdf'));
  core.abort();
  await expect(run).rejects.toThrow();
  writeFileSync(closed, '');
  await vi.waitUntil(() => received().includes('closed'));
});
