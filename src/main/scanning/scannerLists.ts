import type { ScannerLists } from '../../bridge/scanning';
import type { RunTool } from '../tools/runTool';
import { toolData } from '../tools/toolAnswer';
import { ToolError } from '../tools/toolError';
import { scanError } from './scanError';

/** Asks the drivers one after the other: some answer to one program at a time. */
export async function listScanners(runTool: RunTool): Promise<ScannerLists> {
  const ask = (command: string, timeout: number) => runTool(command, [], { timeout }).then(toolData);
  const wia = await ask('wia-liste', 30_000).catch(error => {
    if (error instanceof ToolError && error.reason === 'absent') throw scanError(error);
    return [];
  });
  const twain = await ask('twain-liste', 60_000).catch(() => []);
  return { wia: namesOf(wia), twain: namesOf(twain) };
}

function namesOf(data: unknown): string[] {
  return (Array.isArray(data) ? data : []).map(name => String(name ?? '').trim()).filter(Boolean);
}
