import { speakAs } from '../../../core/i18n';
import { PasswordError } from '../../../core/pdf/encryption/passwordError';
import { createAnswerer, createCaller, type Reply } from '../../../shared/workerCalls';
import { takePiece } from './filePieces';
import { handedOver } from './handOver';
import type { AnyFunctions, Call, FromWorker, PageFonts, PageSide, ToWorker, WorkerReply } from './workerMessages';

/** The worker's end of the line to its page. */
export interface Line {
  postMessage(message: FromWorker, transfer: Transferable[]): void;
  addEventListener(type: 'message', listener: (event: MessageEvent<ToWorker>) => void): void;
}

// biome-ignore lint/suspicious/noExplicitAny: each asks other functions of its page
export type LoadFunctions = (page: PageSide<any>) => Promise<object>;

/**
 * The worker's side of `startWorker`. Questions and files that come before its functions are loaded wait for them, in their
 * order: a question can be about the files that were sent before it.
 */
export function answerPage(line: Line, load: LoadFunctions) {
  const files = new Map<string, Uint8Array>();
  const { call, takeReply } = createCaller<AnyFunctions>(question =>
    line.postMessage(question, handedOver(question.values)),
  );
  const answering = load({ ask: call, files }).then(functions =>
    createAnswerer(functions as AnyFunctions, (reply, transfer) =>
      line.postMessage(withLock(reply), [...new Set([...transfer, ...handedOver([reply.value])])]),
    ),
  );
  answering.catch(error => line.postMessage({ type: 'broken', error }, []));

  line.addEventListener('message', ({ data }) => {
    if (data.type === 'speak') speakAs(data.dictionary, data.locale);
    else if (data.type === 'reply') takeReply(data);
    else
      answering.then(
        answer => (data.type === 'piece' ? takePiece(files, data) : answer(data)),
        () => {},
      );
  });
  return call as unknown as Call<PageFonts>;
}

function withLock(reply: Reply): WorkerReply {
  const { error } = reply;
  if (!(error instanceof PasswordError) || error.sourceId === undefined) return reply;
  return { ...reply, locked: { name: error.name, sourceId: error.sourceId } };
}
