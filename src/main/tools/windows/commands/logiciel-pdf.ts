import koffi from 'koffi';
import { createObject, guid, method, release } from '../calls/com';
import type { Command } from '../command';

const KIND = guid('591209C7-767B-42B2-9FBA-44EE4615F2C7');
const INTERFACE = guid('4E530B0A-E611-4C77-A3AC-9031D022281B');
const queryCurrentDefault = method(3, 'str16', 'int32', 'int32', koffi.out(koffi.pointer('str16')));

const run: Command = () => {
  const registration = createObject(KIND, INTERFACE);
  const found: [string | null] = [null];
  queryCurrentDefault(registration, '.pdf', 0, 1, found);
  release(registration);
  return { found: found[0] };
};
export default run;
