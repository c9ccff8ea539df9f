import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import { Connection, TargetGone } from './protocol';

function connect() {
  const commands = new PassThrough({ encoding: 'utf8' });
  const answers = new PassThrough();
  const refusals: string[] = [];
  const connection = new Connection(commands, answers, ({ message }) => refusals.push(message));
  return { connection, commands, answers, refusals };
}
const settled = () => new Promise(resolve => setImmediate(resolve));
const attached = { method: 'Target.attachedToTarget', params: { sessionId: 'S', targetInfo: { targetId: 'T' } } };

test('reads messages however the pipe cuts them', async () => {
  const { connection, answers } = connect();
  const asked = connection.browser.send('DOM.getFileInfo', { objectId: '1' });
  const bytes = Buffer.from(`${JSON.stringify(attached)}\0{"id":1,"result":{"path":"/été.pdf"}}\0`);
  for (const byte of bytes) answers.write(Buffer.from([byte]));
  expect(await asked).toEqual({ path: '/été.pdf' });
  expect(connection.session('S').id).toBe('S');
});

test('what is asked of a target that goes fails as gone, at once and ever after', async () => {
  const { connection, answers, refusals } = connect();
  answers.write(`${JSON.stringify(attached)}\0`);
  await settled();
  const session = connection.session('S');
  const asked = session.send('Page.enable');
  session.tell('Page.bringToFront');
  answers.write('{"method":"Target.detachedFromTarget","params":{"sessionId":"S"}}\0');
  await expect(asked).rejects.toThrow(TargetGone);
  await expect(session.send('Page.enable')).rejects.toThrow(TargetGone);
  const ofBrowser = connection.browser.next('Target.targetCreated');
  answers.destroy();
  await expect(ofBrowser).rejects.toThrow(TargetGone);
  expect(refusals).toEqual([]);
});

test('a refusal that nobody waits for is told', async () => {
  const { connection, answers, refusals } = connect();
  connection.browser.tell('Browser.close');
  answers.write('{"id":1,"error":{"message":"Not now"}}\0');
  await settled();
  expect(refusals).toEqual(['Browser.close: Not now']);
});
