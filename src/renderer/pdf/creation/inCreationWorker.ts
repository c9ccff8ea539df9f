import { t } from '../../i18n';
import { inWorker } from '../workers/startWorker';
import type { Creators } from './creators';

type Others<Values> = Values extends [unknown, ...infer Rest] ? Rest : never;

/** Runs one of the `creators` in a worker of its own, whose end gives back all the memory; `signal` ends it early. */
export async function inCreationWorker<Name extends keyof Creators>(
  signal: AbortSignal | undefined,
  name: Name,
  files: readonly Uint8Array[],
  ...values: Others<Parameters<Creators[Name]>>
): Promise<Awaited<ReturnType<Creators[Name]>>> {
  const brokenOff = () => t('La conversion s’est interrompue.');
  const made = await inWorker('creation', { signal, brokenOff }, async ({ call, sendFile }) => {
    for (const [rank, bytes] of files.entries()) await sendFile(`${rank}`, bytes);
    return call('create', name, values);
  });
  return made as Awaited<ReturnType<Creators[Name]>>;
}
