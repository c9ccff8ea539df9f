import type { ScannerLists } from '../../bridge/scanning';
import type { RunTool } from '../tools/runTool';
import { toolData } from '../tools/toolAnswer';
import { TOOL32_FILE, toolPath } from '../tools/toolPath';

/** One after the other: some drivers answer to one program at a time. */
export async function listScanners(runTool: RunTool): Promise<ScannerLists> {
  const wia = await names(() => runTool('wia-liste', [], { timeout: 30_000 }));
  const twain = await names(() => runTool('twain-liste', [], { timeout: 60_000, exe: toolPath(TOOL32_FILE) }));
  return { wia, twain };
}

/** A scanner that can't be listed is not there. */
async function names(list: () => ReturnType<RunTool>): Promise<string[]> {
  const data = await list().then(toolData, () => []);
  return (Array.isArray(data) ? data : []).map(name => String(name ?? '').trim()).filter(Boolean);
}
