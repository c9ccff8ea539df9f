import { expect, test } from 'vitest';
import type { RunTool } from '../tools/runTool';
import { ToolError } from '../tools/toolError';
import { mailPdf } from './mailPdf';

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
])('%s', async (_, runTool, result) => expect(await mailPdf('/a.cer', 'Certificat', runTool)).toBe(result));
