// Imported first by tests whose pages start workers: these then run in the test's thread.
import { Blob } from 'node:buffer';
import { MessageChannel } from 'node:worker_threads';
import { onTestFinished } from 'vitest';
import { answerPage, type Line } from '../src/renderer/pdf/workers/answerPage';
import type { ToWorker } from '../src/renderer/pdf/workers/workerMessages';
import { WORKERS } from '../src/renderer/workers';

type Name = keyof typeof WORKERS;

const watching = new Set<(worker: Name, message: ToWorker) => void>();

/** What is sent to it, and what it answers, is copied or handed over as between threads: a function fails. */
class WorkerInNode {
  onmessage?: (event: { data: unknown }) => void;
  readonly #name: Name;
  readonly #ends = new MessageChannel();

  constructor(_script: URL, { name }: { name: Name }) {
    this.#name = name;
    const { port1, port2 } = this.#ends;
    port1.on('message', data => this.onmessage?.({ data }));
    answerPage(port2 as unknown as Line, WORKERS[name]);
    port2.start();
    port1.unref();
    port2.unref();
  }

  postMessage(message: ToWorker, transfer: readonly ArrayBuffer[]) {
    for (const tell of watching) tell(this.#name, message);
    this.#ends.port1.postMessage(message, transfer);
  }

  terminate() {
    this.#ends.port1.close();
  }
}

// Only the Blob of Node.js can be copied to a worker.
Object.assign(globalThis, { Worker: WorkerInNode, Blob });

/** Gets the values of each such question that a worker is asked until the end of the test. */
export function watchQuestions(worker: Name, question: string): unknown[][] {
  const asked: unknown[][] = [];
  const listen = (name: Name, message: ToWorker) => {
    if (name === worker && message.type === 'ask' && message.name === question) asked.push(message.values);
  };
  watching.add(listen);
  onTestFinished(() => void watching.delete(listen));
  return asked;
}
