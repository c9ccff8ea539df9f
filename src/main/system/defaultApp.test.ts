import { expect, test } from 'vitest';
import type { RunTool } from '../tools/runTool';
import { createDefaultAppHandlers } from './defaultApp';

const late: RunTool = () => Promise.reject(new Error('pas de réponse en 15 s'));
const answers =
  (data: object, code: 0 | 1 = 0): RunTool =>
  async () => ({ code, data, stdout: '' });
const facts = { found: true, isDefault: false, scope: 'machine' };

test.each<[string, RunTool, boolean | null, string]>([
  ['another program is', answers(facts), false, '?registeredAppMachine=OstrelPDF'],
  ['it is', answers({ ...facts, isDefault: true, scope: 'user' }), true, '?registeredAppUser=OstrelPDF'],
  ['it is not installed', answers({ ...facts, found: false, scope: '' }), null, ''],
  ['the answer is none', answers({ ...facts, isDefault: 'non' }), null, ''],
  ['the helper program has failed', answers(facts, 1), null, ''],
  ['there is no answer', late, null, ''],
])('the program for PDF files: %s', async (_, runTool, isDefault, page) => {
  const opened: string[] = [];
  const handlers = createDefaultAppHandlers(runTool, async target => void opened.push(target));
  const caller = {} as never;
  expect(await handlers.isDefaultPdfApp?.(caller)).toBe(isDefault);
  await handlers.openDefaultAppsSettings?.(caller);
  expect(opened).toEqual([`ms-settings:defaultapps${page}`]);
});
