import type { NamedFile } from '../../../core/spelling/dictionaryFiles';
import { createCaller } from '../../../shared/workerCalls';
import type { SpellKeeper } from './spellerMembers';

/** The slowest that are known take 3 seconds. */
const PATIENCE_MS = 60_000;

/** Whether the engine can use a dictionary. It is tried apart, where it can take neither memory nor time from anybody. */
export async function tryDictionary(files: readonly NamedFile[]) {
  const worker = new Worker(new URL('./spellWorker.ts', import.meta.url), { type: 'module' });
  const { call, takeReply, giveUp } = createCaller<SpellKeeper>(question => worker.postMessage(question));
  const end = () => giveUp(new Error('the dictionary has broken the engine'));
  worker.onmessage = ({ data }) => takeReply(data);
  worker.onerror = end;
  const timer = setTimeout(end, PATIENCE_MS);
  try {
    return await call('isUsable', files);
  } catch {
    return false;
  } finally {
    clearTimeout(timer);
    worker.terminate();
  }
}
