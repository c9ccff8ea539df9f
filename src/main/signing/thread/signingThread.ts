// The thread in which documents are signed and checked.
import { parentPort } from 'node:worker_threads';
import { isRecord } from '../../../shared/json';
import { createAnswerer, createCaller, type Question, type Reply } from '../../../shared/workerCalls';
import { freeArrays } from '../../largeArrays';
import type { CoreServices } from './coreServices';
import { createOperations, type SigningOperations } from './operations';
import { documentIn, ownMemory } from './ownMemory';

const { call, takeReply } = createCaller<CoreServices>(question => parentPort?.postMessage(question));
/** A signed document comes with what is to be said of it. */
const signedIn = (value: unknown) => (isRecord(value) ? value.bytes : undefined);
const ask = createAnswerer<SigningOperations>(
  createOperations({
    certificateChain: thumbprint => call('certificateChain', thumbprint),
    signDigest: (...values) => call('signDigest', ...values),
    readFont: (...values) => call('readFont', ...values),
    readFontsFor: (...values) => call('readFontsFor', ...values),
  }),
  (reply, transfer) => parentPort?.postMessage(reply, transfer.length ? transfer : ownMemory(signedIn(reply.value))),
);

async function answer(question: Question<SigningOperations>) {
  await ask(question);
  const document = documentIn(question.values);
  // At once: garbage is collected much later where there is nothing to do.
  if (document instanceof Uint8Array) freeArrays([document]);
}

parentPort?.on('message', (message: Question<SigningOperations> | Reply) =>
  message.type === 'ask' ? void answer(message) : takeReply(message),
);
