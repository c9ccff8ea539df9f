import type { ScannerLists } from '../../bridge/scanning';
import type { RunTool } from '../tools/runTool';
import { toolData } from '../tools/toolAnswer';
import type { hasHelper } from '../tools/toolPath';
import { scanError } from './scanError';

/** In ms, for each kind of drivers. */
const TIME = { wia: 30_000, twain: 60_000 };

/** Asks the drivers one after the other: some answer to one program at a time. One kind may fail while the other answers. */
export async function listScanners(runTool: RunTool, hasTool: typeof hasHelper): Promise<ScannerLists> {
  const lists: ScannerLists = { wia: [], twain: [] };
  let failure: unknown;
  for (const kind of ['wia', 'twain'] as const) {
    // The program for TWAIN drivers is one of its own, and need not be there.
    if (kind === 'twain' && !hasTool('twain-liste')) continue;
    try {
      lists[kind] = namesOf(toolData(await runTool(`${kind}-liste`, [], { timeout: TIME[kind] })));
    } catch (error) {
      failure ??= error;
    }
  }
  // An empty list would send the user to his cables.
  if (failure && !lists.wia.length && !lists.twain.length) throw scanError(failure);
  return lists;
}

function namesOf(data: unknown): string[] {
  return (Array.isArray(data) ? data : []).map(name => String(name ?? '').trim()).filter(Boolean);
}
