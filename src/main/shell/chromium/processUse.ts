import { readFile } from 'node:fs/promises';
import type { ProcessUse } from '../shell';
import type { BrowserPage } from './browserPage';

/** What a page's process uses, also while the page hangs. Null where the system does not tell. */
export async function processUse({ id, session }: BrowserPage): Promise<ProcessUse | null> {
  const { processInfo } = await session.connection.browser.send('SystemInfo.getProcessInfo');
  const browser = processInfo.find(({ type }) => type === 'browser')?.id;

  // Only a trace tells which process shows which page.
  const collected = session.next('Tracing.dataCollected');
  const complete = session.next('Tracing.tracingComplete');
  await session.send('Tracing.start', {
    transferMode: 'ReportEvents',
    perfettoConfig: traceOf(`org.chromium-${browser}`),
  });
  session.tell('Tracing.end');
  const [{ value }] = await Promise.all([collected, complete]);
  const frames = value.flatMap(({ traceEvents }) => traceEvents.flatMap(({ args }) => args.data?.frames ?? []));
  const process = frames.find(({ frame }) => frame === id)?.processId;
  const status = await readFile(`/proc/${process}/status`, 'utf8');
  const resident = /^VmRSS:\s*(\d+) kB/m.exec(status)?.[1];
  return resident
    ? { memoryBytes: Number(resident) * 1024, cpuSeconds: processInfo.find(({ id }) => id === process)?.cpuTime }
    : null;
}

/**
 * A trace of one process only: the others would have to hand in theirs, and a page that hangs never does. That can be
 * said only in the tracing system's own form, a protocol buffer.
 */
function traceOf(producer: string) {
  const events = message([1, '*'], [2, 'disabled-by-default-devtools.timeline']);
  const asJson = message([3, 1]);
  const source = message([1, 'track_event'], [101, asJson], [113, events]);
  const buffer = message([1, 256]);
  return message([1, buffer], [2, message([1, source], [2, producer])]).toString('base64');
}

function message(...fields: [field: number, value: string | Buffer | number][]) {
  return Buffer.concat(
    fields.flatMap(([field, value]) => {
      if (typeof value === 'number') return [variableLength(field << 3), variableLength(value)];
      const bytes = Buffer.from(value as string);
      return [variableLength((field << 3) | 2), variableLength(bytes.length), bytes];
    }),
  );
}

/** Seven bits in each byte, the low ones first. */
function variableLength(value: number): Buffer {
  return value < 128
    ? Buffer.from([value])
    : Buffer.concat([Buffer.from([(value & 127) | 128]), variableLength(value >> 7)]);
}
