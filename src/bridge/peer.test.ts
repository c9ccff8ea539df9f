import { expect, test, vi } from 'vitest';
import { processorTime } from '../../test/processorTime';
import { type Frame, Peer, type PeerEnd } from './peer';

const MB = 1 << 20;

/** Two ends whose frames arrive later, as over a socket. */
function connect(answer: PeerEnd['receive'] = (_name, _signal, values) => values) {
  const sentByPage: Frame[] = [];
  const sentToPage: Frame[] = [];
  const report = vi.fn();
  const page: Peer = new Peer({
    send: frame => {
      sentByPage.push(frame);
      setTimeout(() => core.take(frame));
    },
    receive: () => undefined,
    report,
  });
  const core: Peer = new Peer({
    send: frame => {
      sentToPage.push(frame);
      setTimeout(() => page.take(frame));
    },
    receive: answer,
    report,
  });
  return { page, core, sentByPage, sentToPage, report };
}

const bytes = (length: number) => new Uint8Array(length).map((_, index) => index * 7);

test.each<[string, unknown, unknown?]>([
  [
    'what JSON loses',
    [undefined, Number.NaN, Number.POSITIVE_INFINITY, { none: undefined, list: [-1 / 0, undefined] }],
  ],
  ['a byte array deep inside', { files: [{ name: 'a.pdf', bytes: bytes(300) }, { bytes: bytes(0) }] }],
  ['a view into a larger buffer', bytes(100).subarray(10, 20), bytes(100).slice(10, 20)],
  ['a Buffer', Buffer.from('été'), new TextEncoder().encode('été')],
  [
    'other binary data',
    [new Uint16Array([1, 256]), new ArrayBuffer(2)],
    [new Uint8Array([1, 0, 0, 1]), bytes(1 * 0 + 2).fill(0)],
  ],
  [
    'keys and texts like our own signs',
    { kind: 'stop', number: 1, lengths: [9], text: '\n', '0': 'bytes', bytes: 'NaN' },
  ],
  ['the key of prototypes', JSON.parse('{ "__proto__": { "spoilt": true }, "constructor": null }')],
  ['a long text', `é\ud800${'x'.repeat(3 * MB)}`],
  ['what is no data', [() => 1, Symbol('s'), 1n], [undefined, undefined, undefined]],
])('%s arrives as it was', async (_what, sent, expected = sent) => {
  const { page } = connect();
  const [received] = (await page.request('echo', [sent])) as [unknown];
  expect(received).toStrictEqual(expected);
  expect({}).not.toHaveProperty('spoilt');
});

test('small requests overtake large ones, of which 4 MB at most are under way', async () => {
  const { page, sentByPage } = connect((name, _signal, [data]) => [name, (data as Uint8Array).length]);
  const finished: string[] = [];
  const ask = (name: string, length: number) =>
    page.request(name, [bytes(length)]).then(answer => {
      finished.push(name);
      expect(answer).toEqual([name, length]);
    });
  const all = [ask('large', 20 * MB), ask('other', 9 * MB), ask('small', 10)];
  const underWay = sentByPage.reduce((sum, frame) => sum + (typeof frame === 'string' ? 0 : frame.length), 0);
  expect(underWay).toBe(4 * MB);
  await Promise.all(all);
  expect(finished).toEqual(['small', 'other', 'large']);
});

test('messages are handled in the order sent, also after one that still waits for its bytes or that fails', async () => {
  const handled: unknown[] = [];
  const { page, report } = connect((name, _signal, [first]) => {
    handled.push(name, first instanceof Uint8Array ? first.length : first);
    if (name === 'b') throw new Error('b failed');
  });
  page.message('a', [bytes(6 * MB)]);
  page.message('b', [1]);
  page.message('c', [2]);
  await page.request('last', []);
  await vi.waitFor(() => expect(handled).toContain('c'));
  expect(handled).toEqual(['last', undefined, 'a', 6 * MB, 'b', 1, 'c', 2]);
  expect(report).toHaveBeenCalledExactlyOnceWith(new Error('b failed'));
});

test('of a failure only the message arrives', async () => {
  const { page } = connect(async () => {
    throw Object.assign(new Error('« a.pdf » est illisible.'), { code: 'ENOENT' });
  });
  const failure = await page.request('read', []).catch(cause => cause);
  expect(failure).toStrictEqual(new Error('« a.pdf » est illisible.'));
  expect(failure).not.toHaveProperty('code');
});

test('who gives up frees the handler and the line, whether the request is running or still on its way', async () => {
  const control = new AbortController();
  const signals: AbortSignal[] = [];
  const { page } = connect((name, signal) => {
    signals.push(signal);
    if (name === 'next') return 'done';
    // Now, while most bytes of the other request are still to come.
    control.abort(new Error('enough'));
    return new Promise(() => {});
  });
  const running = page.request('running', [], control.signal);
  const onItsWay = page.request('on its way', [bytes(50 * MB)], control.signal);
  await expect(running).rejects.toThrow('enough');
  await expect(onItsWay).rejects.toThrow('enough');
  expect(await page.request('next', [bytes(5 * MB)])).toBe('done');
  expect(signals.map(signal => signal.aborted)).toEqual([true, false]);
});

test('a signal that lasts keeps nothing of the requests that have ended', async () => {
  const { page } = connect(name => {
    if (name === 'fail') throw new Error('no');
  });
  const { signal } = new AbortController();
  const [added, removed] = [vi.spyOn(signal, 'addEventListener'), vi.spyOn(signal, 'removeEventListener')];
  await page.request('look', [], signal);
  await page.request('fail', [], signal).catch(() => {});
  expect(added.mock.calls).toHaveLength(2);
  expect(removed.mock.calls).toEqual(added.mock.calls);
});

test('nothing more is sent of an answer that nobody waits for any more', async () => {
  const { page, sentToPage } = connect(() => bytes(20 * MB));
  const leaving = new AbortController();
  const answer = page.request('read', [], leaving.signal);
  await vi.waitUntil(() => sentToPage.length > 2);
  leaving.abort(new Error('no longer wanted'));
  await expect(answer).rejects.toThrow('no longer wanted');
  expect(await page.request('next', [])).toHaveLength(20 * MB);
  const sent = sentToPage.reduce((sum, frame) => sum + (typeof frame === 'string' ? 0 : frame.length), 0);
  expect(sent).toBeLessThan(30 * MB);
});

test('an array whose memory is given away while it is sent fails its own packet only', async () => {
  const { page, report } = connect(() => 'done');
  const [asked, told] = [bytes(9 * MB), bytes(9 * MB)];
  const request = page.request('ask', [asked]);
  page.message('tell', [told]);
  structuredClone([asked, told], { transfer: [asked.buffer, told.buffer] });
  await expect(request).rejects.toThrow('interrompu');
  expect(await page.request('next', [bytes(5 * MB)])).toBe('done');
  expect(report).toHaveBeenCalledOnce();
});

test('a cut line ends what waits at both ends', async () => {
  const signals: AbortSignal[] = [];
  const { page, core } = connect((_name, signal) => {
    signals.push(signal);
    return new Promise(() => {});
  });
  const waiting = page.request('wait', []);
  await vi.waitFor(() => expect(signals).toHaveLength(1));
  core.close();
  page.close();
  await expect(waiting).rejects.toThrow('interrompue');
  await expect(page.request('late', [])).rejects.toThrow('interrompue');
  expect(signals[0]?.aborted).toBe(true);
});

const packet = (head: object, text = '[[],[]]') =>
  `${JSON.stringify({ kind: 'ask', number: 1, name: 'x', lengths: [], ...head })}\n${text}`;

// What no peer sends cuts the line; a packet that can't be received fails alone; the rest does nothing.
test.each<[string, 'cut' | 'fail' | '', ...Frame[]]>([
  ['no packet', 'cut', 'hello'],
  ['null', 'cut', 'null\n'],
  ['an empty binary frame', 'cut', new Uint8Array()],
  ['bytes that nobody announced', '', new Uint8Array(4000)],
  ['more bytes than announced', 'cut', packet({ lengths: [3] }), new Uint8Array([0, 0, 0, 1, 9, 9, 9, 9])],
  ['a huge announcement', 'fail', packet({ lengths: [1e15] })],
  ['large announcements', 'fail', ...[1, 2, 3].map(number => packet({ number, lengths: [2 ** 31] }))],
  ['impossible lengths', 'fail', packet({ lengths: [-5, 5] })],
  ['lengths that are no list', 'cut', packet({ lengths: 4 })],
  ['an answer to nothing', '', packet({ kind: 'done', asked: 77 }), packet({ kind: 'stop', number: 78 })],
  ['a way to the prototype', 'fail', packet({}, '[[{}],[["undefined",0,"__proto__","toString"]]]')],
  ['values that are no list', 'fail', packet({}, '[null,[]]')],
])('from a page gone wrong: %s', async (_what, outcome, ...frames) => {
  const answers: string[] = [];
  const core = new Peer({
    send: frame => answers.push(JSON.parse(String(frame).split('\n', 1)[0] ?? '').kind),
    receive: (_name, _signal, values) => [...values],
    report: () => {},
  });
  try {
    for (const frame of frames) core.take(frame);
  } catch {
    answers.push('cut');
  }
  await new Promise(resolve => setTimeout(resolve));
  expect([...new Set(answers)].join()).toBe(outcome);
  expect(String({})).toBe('[object Object]');
});

test('a page that announces much and sends nothing does not hold up the others', async () => {
  const core = new Peer({ send() {}, receive() {}, report() {} });
  const announce = () => {
    for (let number = 1; number <= 40_000; number++) core.take(packet({ number, kind: 'tell', lengths: [1] }));
  };
  // Half a second, or more than a minute if each counts all before it.
  expect(await processorTime(announce)).toBeLessThan(20_000);
});
