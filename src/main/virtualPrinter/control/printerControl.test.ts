import { expect, test, vi } from 'vitest';
import type { RunTool } from '../../tools/runTool';
import { toolAnswer } from '../../tools/toolAnswer';
import { ToolError } from '../../tools/toolError';
import { createPrinterControl } from './printerControl';

/** Over a helper program that writes this, or that gives no answer. */
function control(output: object | string | ToolError, code = 0) {
  const runTool = vi.fn<RunTool>(async command => {
    if (output instanceof ToolError) throw output;
    return toolAnswer(command, code, typeof output === 'string' ? output : JSON.stringify(output));
  });
  return { ...createPrinterControl({ isAsked: true, spool: undefined, runTool }), runTool };
}

test.each([
  ['install', { exit: 0 }, true, 'est installée'],
  ['uninstall', { exit: 0 }, true, 'est retirée'],
  ['install', { refused: true, exit: 0 }, false, 'Autorisation refusée'],
  ['install', { exit: 2 }, false, 'droits administrateur'],
  ['install', { exit: 3 }, false, 'Microsoft Print To PDF'],
  ['install', { exit: 4 }, false, 'ARM'],
  ['install', { exit: 5 }, false, 'mode d’impression protégé'],
  ['install', { exit: 1603 }, false, 'Installation impossible'],
  ['uninstall', { exit: '0' }, false, 'Retrait impossible'],
  ['uninstall', [], false, 'Retrait impossible'],
])('after %s, the answer %j says so', async (action, answer, ok, words) => {
  const { changePrinter, runTool } = control(answer);
  expect(await changePrinter(action, '42')).toEqual({ ok, message: expect.stringContaining(words) });
  expect(runTool.mock.calls[0]).toMatchObject([
    'imprimante-changer',
    ['--action', action],
    { env: { OSTREL_OWNER: '42' } },
  ]);
});

test('an action that there is not runs nothing, and a helper program without answer is a sentence', async () => {
  const late = control(new ToolError('timeout', 'late'));
  await expect(late.changePrinter('format', null)).rejects.toThrow('Action inconnue.');
  expect(late.runTool).not.toHaveBeenCalled();
  await expect(late.changePrinter('install', null)).rejects.toThrow('Windows ne répond pas.');
  await expect(control(new ToolError('absent', 'gone')).changePrinter('install', null)).rejects.toThrow('introuvable');
});

test('the state is known only from a sound answer', async () => {
  const state = { installed: true, healthy: 'yes', driver: true };
  const known = { installed: true, healthy: false, driver: true, spool: '', obstacle: '' };
  expect(await control(`@pret\n${JSON.stringify(state)}`).printerState()).toEqual(known);
  expect(await control({ installed: 'yes' }).printerState()).toBeNull();
  expect(await control({ error: 'Refusé.' }, 1).printerState()).toBeNull();
  expect(await control(new ToolError('absent', 'gone')).printerState()).toBeNull();
});

test.each([
  [{ driver: false }, 'Fonctionnalités de Windows'],
  [{ driver: true, obstacle: 4 }, 'ARM'],
  [{ driver: false, obstacle: 5 }, 'mode d’impression protégé'],
])('the state %j says what the user can do before he tries', async (found, words) => {
  const state = await control({ installed: false, healthy: false, ...found }).printerState();
  expect(state?.obstacle).toContain(words);
});

test('a queue that can’t be read is not an empty one', async () => {
  const job = (id: unknown, status: string) => ({ id, document: 'Devis', user: 'POSTE\\marie', status });
  const jobs = [job(4, 'Printed, Deleting'), job(5, 'Printing, Printed'), job('6', 'Printed')];
  const read = await control(jobs).readPrintJobs();
  expect(read?.map(({ id, printed }) => [id, printed])).toEqual([
    [4, true],
    [5, false],
  ]);
  expect(await control([]).readPrintJobs()).toEqual([]);
  expect(await control({}).readPrintJobs()).toBeUndefined();
  expect(await control({ error: 'Refusé.' }, 1).readPrintJobs()).toBeUndefined();
  expect(await control(new ToolError('timeout', 'late')).readPrintJobs()).toBeUndefined();
});
