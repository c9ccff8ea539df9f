import { createCaller, type Functions, type Question } from '../../../shared/workerCalls';

interface Manner<Asked extends Functions<Asked>> {
  /** What goes over to the worker, and is gone here. */
  transfer?(question: Question<Asked>): Transferable[];
  /** What to tell the user when it breaks down. */
  brokenOff?(): string;
}

/** Asks a worker that needs nothing of the page, until its `end`. Who still waits then never gets an answer. */
export function callWorker<Asked extends Functions<Asked>>(
  worker: Worker,
  { transfer = () => [], brokenOff }: Manner<Asked> = {},
) {
  const { call, takeReply, giveUp } = createCaller<Asked>(question => worker.postMessage(question, transfer(question)));
  worker.onmessage = ({ data }) => takeReply(data);
  worker.onerror = cause => {
    // Or a worker that has called this one would break off too.
    cause.preventDefault();
    giveUp(new Error(brokenOff?.() ?? cause.message, { cause }));
  };
  return { call, end: () => worker.terminate() };
}
