import { expect, test } from 'vitest';
import type { RunOptions, RunTool } from '../tools/runTool';
import { ToolError } from '../tools/toolError';
import { mailFiles } from './mailFiles';

const answers =
  (code: number, data: unknown): RunTool =>
  async () =>
    ({ code, data }) as Awaited<ReturnType<RunTool>>;
const absent: RunTool = () => Promise.reject(new ToolError('absent', 'programme d’aide introuvable'));

test.each([
  ['the user has sent it', answers(0, { mapi: 0 }), 'sent'],
  ['the user has given it up', answers(0, { mapi: 1 }), 'cancelled'],
  ['the mail program has failed', answers(0, { mapi: 2 }), 'unavailable'],
  ['there is no mail program', answers(1, { error: 'Aucune messagerie' }), 'unavailable'],
  ['there is no helper program', absent, 'unavailable'],
])('%s', async (_, runTool, result) => expect(await mailFiles(['/a.cer'], 'Certificat', {}, runTool)).toBe(result));

test('no line of the message can pass for another one', async () => {
  const runs: RunOptions['env'][] = [];
  const runTool: RunTool = async (_command, _args, options) => {
    runs.push(options?.env);
    return { code: 0, data: { mapi: 0 }, stdout: '' };
  };
  const to = [
    { name: 'Jean\tDupont\r\n', address: ' jean@a.fr ' },
    { name: '', address: 'accueil@a.fr' },
    { name: 'Personne', address: '\n' },
  ];
  await mailFiles(['/b/a.pdf', '/b/a\nb.pdf', '/b/c.pdf'], 'Objet\0', { body: 'Un\nDeux', to }, runTool);
  expect(await mailFiles(['/b/a\nb.pdf'], '', {}, runTool)).toBe('unavailable');
  expect(runs).toEqual([
    {
      OSTREL_MAIL_PATH: '/b/a.pdf\n/b/c.pdf',
      OSTREL_MAIL_NAME: 'a.pdf\nc.pdf',
      OSTREL_MAIL_SUBJECT: 'Objet',
      OSTREL_MAIL_BODY: 'Un\nDeux',
      OSTREL_MAIL_TO: 'Jean Dupont\tjean@a.fr\naccueil@a.fr\taccueil@a.fr',
    },
  ]);
});
