import { join } from 'node:path';
import { describeError } from '../../../shared/describeError';
import { isRecord } from '../../../shared/json';
import { note } from '../../journal/journal';
import { jsonFile } from '../../jsonFile';
import type { ReceivedPrint } from '../spool/spoolWatcher';

/** The prints of which there is no PDF yet, and that their user has not given up. They outlive the program. */
export function createWaitingPrints(profile: string) {
  const file = jsonFile(join(profile, 'impressions-en-attente.json'));
  const stored = file.read();
  let prints = (Array.isArray(stored) ? stored : []).flatMap(readPrint);

  function change(next: ReceivedPrint[]) {
    prints = next;
    try {
      file.write(prints);
    } catch (error) {
      // A full disk holds up no print: only an end of the program would lose sight of it.
      note('AVERT', 'impression', 'liste des impressions en attente non écrite', describeError(error).detail);
    }
  }
  return {
    list: (): readonly ReceivedPrint[] => prints,
    add: (print: ReceivedPrint) => change([...prints.filter(({ path }) => path !== print.path), print]),
    remove: (gone: string) => change(prints.filter(({ path }) => path !== gone)),
  };
}

function readPrint(value: unknown): ReceivedPrint[] {
  if (!isRecord(value) || typeof value.path !== 'string') return [];
  return [{ path: value.path, jobName: typeof value.jobName === 'string' ? value.jobName : '' }];
}
