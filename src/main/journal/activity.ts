import { PRINT_DIALOG_OPEN } from '../../bridge/journal';
import { formatSeconds, oneDecimal } from '../../shared/quantities';
import type { View } from '../shell/shell';

/** What a page is doing, or did last. Times are in milliseconds since 1970. */
interface ActivityRecord {
  action: string;
  actionAt: number;
  /** Empty until the first step. */
  step: string;
  stepAt: number;
  /** The last steps, with the current one at the end. */
  recent: string[];
  endedAt?: number;
}

const STEPS_HELD = 8;
const records = new Map<View['id'], ActivityRecord>();

/** A step without an action under way begins one of its own. */
export function recordActivity(page: View['id'], kind: 'start' | 'step' | 'end', text: string, now = Date.now()) {
  let record = records.get(page);
  if (kind === 'end') {
    if (record) record.endedAt = now;
    return;
  }
  if (kind === 'start' || !record || record.endedAt !== undefined) {
    record = { action: text, actionAt: now, step: '', stepAt: now, recent: [] };
    records.set(page, record);
  }
  if (kind === 'start') return;
  record.step = text;
  record.stepAt = now;
  record.recent = [...record.recent, text].slice(-STEPS_HELD);
}

export const forgetActivity = (page: View['id']) => void records.delete(page);

const running = (page: View['id']) => {
  const record = records.get(page);
  return record && record.endedAt === undefined ? record : undefined;
};

/** The action under way and its step, in one line. */
export function activityText(page: View['id'], now = Date.now()): string | undefined {
  const record = running(page);
  if (!record) return undefined;
  const since = (text: string, at: number) => `${text} (depuis ${formatSeconds(now - at)})`;
  const action = since(record.action, record.actionAt);
  return record.step ? `${action} › ${since(record.step, record.stepAt)}` : action;
}

/** A page that waits for the system's dialog does not answer, but nothing is wrong with it. */
export const waitingOnSystemDialog = (page: View['id']) => running(page)?.step === PRINT_DIALOG_OPEN;

/** All that is known of what a page does, for the detail of a journal line. */
export async function activityDetail(view: Pick<View, 'id' | 'processUse'>, now = Date.now()): Promise<string> {
  // The record may be forgotten while the figures are on their way.
  const lines = activityLines(view.id, now);
  const use = await view.processUse().catch(() => null);
  if (use) {
    const memory = `${Math.round(use.memoryBytes / 1024 ** 2)} Mo de mémoire`;
    const cpu =
      use.cpuSeconds === undefined ? '' : `, ${oneDecimal(use.cpuSeconds)} s de processeur depuis son lancement`;
    lines.push(`processus d'affichage : ${memory}${cpu}`);
  }
  return lines.join('\n');
}

function activityLines(page: View['id'], now: number): string[] {
  const lines = [`action en cours : ${activityText(page, now) ?? 'aucune (interface au repos)'}`];
  const record = records.get(page);
  if (!record) return lines;
  const { action, recent, endedAt } = record;
  if (endedAt !== undefined) lines.push(`dernière action : ${action}, finie il y a ${formatSeconds(now - endedAt)}`);
  const earlier = endedAt === undefined ? recent.slice(0, -1) : recent;
  if (earlier.length > 0) {
    lines.push(`${endedAt === undefined ? 'étapes précédentes' : 'ses étapes'} : ${earlier.join(' → ')}`);
  }
  return lines;
}

/** Where the script of a page that does not answer stands, as a block for a journal detail; empty when unknown. */
export async function hungStack(view: Pick<View, 'callStack'>, limitMs = 3000): Promise<string> {
  const stack = shortStack(await view.callStack(limitMs).catch(() => ''));
  return /^at /m.test(stack) ? `pile JavaScript :\n${stack}` : '';
}

/** The first calls, with the names of the scripts but without their folders. */
export const shortStack = (stack: string, longest = 25) =>
  stack
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)
    .slice(0, longest)
    .map(line => line.replace(SCRIPT_ADDRESS, '$1$2'))
    .join('\n');

/** file:///C:/Program%20Files%20(x86)/…/main.js?v=2:10:5 → main.js and :10:5 */
const SCRIPT_ADDRESS = /\b(?:file|https?):\/\/[^\s?#]*\/([^\s/?#]+?)(?:[?#]\S*?)?(:\d+:\d+)/g;
