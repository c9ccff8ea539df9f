import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { library } from '../calls/library';
import type { Command } from '../command';
import { REQUEST } from '../icons/request';

const post = library('user32.dll').func(
  'bool __stdcall PostMessageW(intptr_t window, uint32 message, uintptr_t wide, intptr_t large)',
);

const run: Command = async ({ option, requests, write }) => {
  const thread = new Worker(new URL('./iconThread.js', import.meta.url), { workerData: option('--images') });
  const [window] = await once(thread, 'message');
  thread.on('message', write);
  const ask = (request: unknown) => {
    thread.postMessage(request);
    post(window, REQUEST, 0, 0);
  };
  for await (const line of requests()) ask(JSON.parse(line));
  ask('end');
  await once(thread, 'exit');
};
export default run;
