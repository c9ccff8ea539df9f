import { language, t } from '../../../core/i18n';
import { PasswordError } from '../../../core/pdf/encryption/passwordError';
import { readFontFile, readLetterFiles } from '../../../core/systemFonts/systemFonts';
import { createAnswerer, createCaller, type Functions } from '../../../shared/workerCalls';
import type { WORKERS } from '../../workers';
import { sendFile } from './filePieces';
import { handedOver } from './handOver';
import { unlessAborted } from './unlessAborted';
import type { AnyFunctions, Call, FromWorker, PageSide, ToWorker, WorkerReply } from './workerMessages';

type Workers = typeof WORKERS;
export type WorkerName = keyof Workers;
/** What a worker answers. */
type Answered<Name extends WorkerName> = Awaited<ReturnType<Workers[Name]>>;
type Ask<Name extends WorkerName> = Answered<Name> extends Functions<Answered<Name>> ? Call<Answered<Name>> : never;
/** What a worker asks of its page, beside fonts. */
type Asked<Name extends WorkerName> = Workers[Name] extends (page: PageSide<infer Page>) => unknown ? Page : never;

export type Manner<Name extends WorkerName> = {
  /** What the user is told when it breaks down, if it can be said more exactly than that the work did. */
  brokenOff?(): string;
  /** Called when it has ended, whoever has ended it. */
  gone?(): void;
  /** Ends it. Whoever still waits for an answer gets the reason. */
  signal?: AbortSignal | undefined;
  /** How long it may keep silent while it is waited for: a damaged page can hold it for ever. */
  patienceMs?: number;
  /** All pages that start it have the same one, which lasts as long as one of them. */
  isShared?: boolean;
} & ([keyof Asked<Name>] extends [never] ? { page?: undefined } : { page: Asked<Name> });

/**
 * Starts one of the `WORKERS`, which lasts until its `end`; who still waits for an answer then never gets one. It speaks
 * the language of the page, or of the worker, that starts it, and has its fonts.
 */
export function startWorker<Name extends WorkerName>(name: Name, manner: Manner<Name>) {
  const { brokenOff, gone, signal, patienceMs, isShared, page } = manner;
  const worker = isShared
    ? new SharedWorker(new URL('../../worker.ts', import.meta.url), { type: 'module', name })
    : new Worker(new URL('../../worker.ts', import.meta.url), { type: 'module', name });
  const line = 'port' in worker ? worker.port : worker;
  const over = new AbortController();
  const send = (message: ToWorker, transfer: Transferable[] = []) => line.postMessage(message, transfer);
  const { call, takeReply, giveUp } = createCaller<AnyFunctions>(question => {
    // It fails when a value can't be copied: then nobody waits.
    send(question, handedOver(question.values));
    waiting++;
    listen();
  });
  const answer = createAnswerer<AnyFunctions>(
    { ...page, font: readFontFile, letters: readLetterFiles },
    // The page keeps its files, but for what it hands over.
    reply => send(reply, handedOver([reply.value])),
  );
  let failure: Error | undefined;
  let waiting = 0;
  let answering = 0;
  let patience: ReturnType<typeof setTimeout> | undefined;

  /** Anew with each sign of life. While it waits for the page, it owes none. */
  function listen() {
    clearTimeout(patience);
    if (patienceMs && waiting && !answering && !over.signal.aborted)
      patience = setTimeout(() => breakOff(new Error(t('sa lecture prend trop de temps'))), patienceMs);
  }
  function end() {
    if (over.signal.aborted) return;
    over.abort();
    clearTimeout(patience);
    if ('port' in worker) worker.port.close();
    else worker.terminate();
    gone?.();
  }
  function breakOff(reason: Error) {
    failure = reason;
    end();
    giveUp(reason);
  }
  const breakDown = (cause: Error) =>
    breakOff(new Error(brokenOff?.() ?? t('Le traitement s’est interrompu.'), { cause }));

  line.onmessage = async ({ data }: MessageEvent<FromWorker>) => {
    if (data.type === 'broken') return breakDown(data.error);
    if (data.type === 'reply') {
      waiting--;
      listen();
      return takeReply(withClass(data));
    }
    answering++;
    listen();
    await answer(data);
    answering--;
    listen();
  };
  worker.onerror = event => {
    // Or a worker that has started this one would break off too.
    event.preventDefault();
    breakDown(new Error(event.message));
  };
  line.onmessageerror = () => breakDown(new Error('its answer can’t be read'));
  const stop = () => breakOff(signal?.reason);
  if (signal?.aborted) stop();
  signal?.addEventListener('abort', stop, { signal: over.signal });

  /** One that has broken down would never answer. */
  const ask: typeof call = (name, ...values) => (failure ? Promise.reject(failure) : call(name, ...values));

  // Its language, before all else.
  send({ type: 'speak', ...language() });

  return {
    call: ask as unknown as Ask<Name>,
    /** Puts a file among its `files`, in pieces: the page goes on answering. It can come in several parts. */
    sendFile: (name: string, ...parts: readonly Uint8Array[]) => sendFile(name, parts, send, over.signal),
    end,
  };
}

export type Started<Name extends WorkerName> = ReturnType<typeof startWorker<Name>>;

/** Has a worker of its own do one task. Its end gives back all the memory; `signal` ends it early. */
export async function inWorker<Name extends WorkerName, Result>(
  name: Name,
  manner: Manner<Name>,
  task: (worker: Started<Name>) => Promise<Result>,
): Promise<Result> {
  manner.signal?.throwIfAborted();
  const worker = startWorker(name, manner);
  try {
    return await unlessAborted(manner.signal, task(worker));
  } finally {
    worker.end();
  }
}

/** An error has lost its class on its way. */
function withClass({ locked, ...reply }: WorkerReply) {
  return locked
    ? { ...reply, error: Object.assign(new PasswordError(), { message: reply.error?.message, ...locked }) }
    : reply;
}
