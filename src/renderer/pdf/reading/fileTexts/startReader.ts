import { callWorker } from '../../workers/callWorker';
import type { TextReader } from './textReader';

export const startReader = () =>
  callWorker<TextReader>(new Worker(new URL('./textWorker.ts', import.meta.url), { type: 'module' }));
