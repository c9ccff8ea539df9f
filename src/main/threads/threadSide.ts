import { parentPort } from 'node:worker_threads';
import type { LanguageCode } from '../../core/i18n';
import { isRecord } from '../../shared/json';
import { createAnswerer, createCaller, type Functions, type Question, type Reply } from '../../shared/workerCalls';
import { speakLanguage } from '../i18n';
import { freeArrays } from '../largeArrays';
import { documentIn, ownMemory } from './ownMemory';

export interface Speaking {
  /** What follows is said in this language. */
  speak(language: LanguageCode): Promise<void>;
}

/** A finished document may come with what is to be said of it. */
const documentOf = (value: unknown) => (isRecord(value) ? value.bytes : undefined);

/** The thread's side of `createThread`. `create` gets what asks the core. */
export function answerCore<Operations extends Functions<Operations>, Core extends Functions<Core>>(
  create: (call: ReturnType<typeof createCaller<Core>>['call']) => Operations,
) {
  const { call, takeReply } = createCaller<Core>(question => parentPort?.postMessage(question));
  const speaking: Speaking = { speak: async language => speakLanguage(language) };
  const ask = createAnswerer({ ...create(call), ...speaking }, (reply, transfer) =>
    parentPort?.postMessage(reply, transfer.length ? transfer : ownMemory(documentOf(reply.value))),
  );

  async function answer(question: Question<Operations & Speaking>) {
    await ask(question);
    const document = documentIn(question.values);
    // At once: garbage is collected much later where there is nothing to do.
    if (document instanceof Uint8Array) freeArrays([document]);
  }

  parentPort?.on('message', (message: Question<Operations & Speaking> | Reply) =>
    message.type === 'ask' ? void answer(message) : takeReply(message),
  );
}
