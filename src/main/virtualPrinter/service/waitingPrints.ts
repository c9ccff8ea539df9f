import { join } from 'node:path';
import { describeError } from '../../../shared/describeError';
import { isRecord } from '../../../shared/json';
import { note } from '../../journal/journal';
import { jsonFile } from '../../jsonFile';
import { createKeptPrints } from '../spool/keptPrints';
import type { ReceivedPrint } from '../spool/spoolWatcher';

/** The prints of which there is no PDF yet, and that their user has not given up. They outlive the program. */
export function createWaitingPrints(profile: string) {
  const file = jsonFile(join(profile, 'impressions-en-attente.json'));
  const kept = createKeptPrints(profile);
  const stored = file.read();
  let prints = (Array.isArray(stored) ? stored : []).flatMap(readPrint);
  // An abrupt end may have come before the list was written.
  const unlisted = kept.list().filter(path => !prints.some(print => print.path === path));
  prints.push(...unlisted.map(path => ({ path, jobName: '' })));

  function change(next: ReceivedPrint[]) {
    prints = next;
    try {
      file.write(prints);
    } catch (error) {
      // A full disk holds up no print: only the name of its job may be lost with the end of the program.
      note('AVERT', 'impression', 'liste des impressions en attente non écrite', describeError(error).detail);
    }
  }
  return {
    list: (): readonly ReceivedPrint[] => prints,
    add: (print: ReceivedPrint) => change([...prints.filter(({ path }) => path !== print.path), print]),
    take: kept.take,
    /** `isSecret` when nobody may read it any more. */
    remove(gone: string, isSecret = false) {
      change(prints.filter(({ path }) => path !== gone));
      kept[isSecret ? 'erase' : 'release'](gone).catch(error =>
        note('AVERT', 'impression', 'impression non rangée', describeError(error).detail),
      );
    },
  };
}

function readPrint(value: unknown): ReceivedPrint[] {
  if (!isRecord(value) || typeof value.path !== 'string') return [];
  return [{ path: value.path, jobName: typeof value.jobName === 'string' ? value.jobName : '' }];
}
