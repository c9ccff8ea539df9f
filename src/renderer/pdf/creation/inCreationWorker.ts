import { dictionary, locale, t } from '../../i18n';
import { sendFile } from '../workers/filePieces';
import { unlessAborted } from '../workers/unlessAborted';
import { workerWithHelp } from '../workers/workerWithHelp';
import type { Creators } from './creators';

export interface CreationWorker {
  create(
    name: keyof Creators,
    files: number,
    values: readonly unknown[],
    language: { dictionary: ReadonlyMap<string, string>; locale: string },
  ): Promise<unknown>;
}

type Others<Values> = Values extends [unknown, ...infer Rest] ? Rest : never;

/** Runs one of the `creators` in a worker of its own, whose end gives back all the memory; `signal` ends it early. */
export async function inCreationWorker<Name extends keyof Creators>(
  signal: AbortSignal | undefined,
  name: Name,
  files: readonly Uint8Array[],
  ...values: Others<Parameters<Creators[Name]>>
): Promise<Awaited<ReturnType<Creators[Name]>>> {
  signal?.throwIfAborted();
  const over = new AbortController();
  const broken = () => new Error(t('La conversion s’est interrompue.'));
  const worker = new Worker(new URL('./creationWorker.ts', import.meta.url), { type: 'module' });
  const { call, send, end } = workerWithHelp<CreationWorker>(
    worker,
    () => over.abort(broken()),
    () => broken().message,
  );
  async function create() {
    for (const [rank, bytes] of files.entries()) await sendFile(`${rank}`, [bytes], send, over.signal);
    over.signal.throwIfAborted();
    return call('create', name, files.length, values, { dictionary, locale });
  }
  try {
    return (await unlessAborted(signal, create())) as Awaited<ReturnType<Creators[Name]>>;
  } finally {
    end();
  }
}
