import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { Command } from '../command';
import { REQUEST, wake } from '../icons/request';

const run: Command = async ({ option, requests, write }) => {
  const thread = new Worker(new URL('./iconThread.js', import.meta.url), { workerData: option('--images') });
  const [window] = await once(thread, 'message');
  thread.on('message', write);
  const ask = (request: unknown) => {
    thread.postMessage(request);
    wake(window, REQUEST);
  };
  for await (const line of requests()) ask(JSON.parse(line));
  ask('end');
  await once(thread, 'exit');
};
export default run;
