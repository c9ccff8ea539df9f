// The thread in which documents are signed and checked.
import { parentPort } from 'node:worker_threads';
import { isRecord } from '../../../shared/json';
import { createAnswerer, createCaller, type Question, type Reply } from '../../../shared/workerCalls';
import type { CoreServices } from './coreServices';
import { createOperations, type SigningOperations } from './operations';
import { ownMemory } from './ownMemory';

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

parentPort?.on('message', (message: Question<SigningOperations> | Reply) =>
  message.type === 'ask' ? void ask(message) : takeReply(message),
);
