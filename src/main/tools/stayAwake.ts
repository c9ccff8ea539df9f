import { startTool } from './startTool';
import { hasHelper } from './toolPath';

/**
 * Keeps Windows from falling asleep because nobody is there, until the answer is called. The screen may go dark and be
 * locked; a closed lid does what the user has set.
 */
export function stayAwake(): () => void {
  if (!hasHelper('eveil')) return () => {};
  try {
    const tool = startTool('eveil');
    // The journal tells why. The work goes on as long as the computer does.
    tool.once('error', () => {});
    return () => tool.stdin.end();
  } catch {
    return () => {};
  }
}
