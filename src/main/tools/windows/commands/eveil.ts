import { library } from '../calls/library';
import { lastError } from '../calls/windowsError';
import type { Command } from '../command';

const setState: (state: number) => number = library('kernel32.dll').func(
  'uint32 __stdcall SetThreadExecutionState(uint32 state)',
);
/** `ES_CONTINUOUS` and `ES_SYSTEM_REQUIRED`: as long as this thread lives. */
const AWAKE = 0x80000001;

const run: Command = async ({ requests }) => {
  if (!setState(AWAKE)) throw lastError();
  // Nothing is asked: the end of the input ends it.
  for await (const _ of requests());
};
export default run;
