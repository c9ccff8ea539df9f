import { readFileSync } from 'node:fs';
import type { CDPSession } from 'playwright-core';

/** Of the largest process of a page, its workers included. The session is that of the browser. */
export async function pageMegabytes(session: CDPSession) {
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const resident = processInfo
    .filter(({ type }) => type === 'renderer')
    .map(({ id }) => Number(/VmRSS:\s*(\d+)/.exec(readFileSync(`/proc/${id}/status`, 'utf8'))?.[1]));
  return Math.round(Math.max(...resident) / 1024);
}
