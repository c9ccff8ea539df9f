import koffi from 'koffi';
import { expect } from 'vitest';
import { testWith } from '../../../../../test/testWith';
import { parseJobs } from '../../../virtualPrinter/control/printerAnswers';

const test = testWith.windows;

test('the jobs of a queue, as Windows lists them', async () => {
  const { readJobs } = await import('../calls/printing/queue');
  /** Keeps the texts where the table points. */
  const texts: unknown[] = [];
  const place = (text: string) => {
    const memory = koffi.alloc('char16_t', text.length + 1);
    koffi.encode(memory, 'char16_t', `${text}\0`, text.length + 1);
    texts.push(memory);
    return koffi.address(memory);
  };
  const jobs = [
    [12, 'MAIRIE\\zoé', 'Délibération n° 4', 0x2080, true],
    [13, 'zoé', 'Budget', 0x18, false],
    [14, '', '', 0x2000, true],
  ] as const;
  const table = Buffer.alloc(jobs.length * 160);
  for (const [at, [id, user, document, status]] of jobs.entries()) {
    const row = table.subarray(at * 160);
    row.writeUInt32LE(id, 0);
    if (user) row.writeBigUInt64LE(BigInt(place(user)), 24);
    if (document) row.writeBigUInt64LE(BigInt(place(document)), 32);
    row.writeUInt32LE(status, 104);
  }
  expect(parseJobs(JSON.stringify(readJobs(table, jobs.length)))).toEqual(
    jobs.map(([id, user, document, , printed]) => ({ id, user, document, printed })),
  );
});
