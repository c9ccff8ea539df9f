import { closeSync, openSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import { testWith } from '../../../../test/testWith';
import { holderIn } from './fileHolder';

/** A SID, as "5-18", in its bytes. */
function sid(text: string) {
  const [authority = 0, ...parts] = text.split('-').map(Number);
  const bytes = Buffer.alloc(8 + 4 * parts.length);
  bytes.set([1, parts.length]);
  bytes.writeUIntBE(authority, 2, 6);
  for (const [index, part] of parts.entries()) bytes.writeUInt32LE(part, 8 + 4 * index);
  return bytes;
}
const ACCOUNTS = {
  system: sid('5-18'),
  administrators: sid('5-32-544'),
  users: sid('5-32-545'),
  marie: sid('5-21-1-2-3-1001'),
  paul: sid('5-21-1-2-3-1002'),
  /** Of a domain that knows her name too. */
  otherMarie: sid('5-21-7-8-9-1001'),
};
type Account = keyof typeof ACCOUNTS;
type Entry = [account: Account, rights: number, flags?: number, kind?: number];

const ALL = 0x1f01ff;
const READ = 0x120089;
const OWN = 0x130089;

function descriptor(owner: Account, entries: Entry[] | undefined) {
  const list = (entries ?? []).map(([account, rights, flags = 0, kind = 0]) => {
    const entry = Buffer.concat([Buffer.from([kind, flags, 0, 0, 0, 0, 0, 0]), ACCOUNTS[account]]);
    entry.writeUInt16LE(entry.length, 2);
    entry.writeUInt32LE(rights, 4);
    return entry;
  });
  const head = Buffer.alloc(20);
  head.set([1, 0, 4, 0x80]);
  head.writeUInt32LE(20, 4);
  if (entries) head.writeUInt32LE(20 + ACCOUNTS[owner].length, 16);
  const listHead = Buffer.from([2, 0, 0, 0, list.length, 0, 0, 0]);
  return Buffer.concat([head, ACCOUNTS[owner], listHead, ...list]);
}

const SYSTEM: Entry = ['system', ALL];
test.each<[string, Account, Entry[] | undefined, string]>([
  ['the printer has made for her', 'system', [SYSTEM, ['marie', OWN]], 'user'],
  ['an administrator, who owns as a group, has copied for her', 'administrators', [SYSTEM, ['marie', ALL]], 'user'],
  ['she has made herself', 'marie', [SYSTEM, ['administrators', ALL], ['users', READ]], 'shared'],
  ['the printer has made for a colleague', 'system', [SYSTEM, ['paul', OWN]], 'another'],
  ['belongs to her name in another domain', 'system', [SYSTEM, ['otherMarie', OWN]], 'another'],
  ['a colleague has made', 'paul', [SYSTEM, ['users', READ]], 'another'],
  ['a colleague has made for her', 'paul', [SYSTEM, ['marie', OWN]], 'exposed'],
  ['all may change', 'system', [SYSTEM, ['marie', OWN], ['users', 0x1301bf]], 'exposed'],
  ['a colleague may give himself rights to', 'system', [SYSTEM, ['marie', OWN], ['paul', 0x40000]], 'exposed'],
  ['has no list of rights', 'marie', undefined, 'exposed'],
  ['has an entry of a kind that nobody knows', 'marie', [SYSTEM, ['marie', ALL, 0, 9]], 'exposed'],
  ['is kept from a colleague', 'marie', [['paul', ALL, 0, 1], SYSTEM], 'user'],
  ['only what lies below would share', 'marie', [SYSTEM, ['users', ALL, 0x0b]], 'user'],
])('marie and a file that %s', (_case, owner, entries, holder) => {
  expect(holderIn(descriptor(owner, entries), ACCOUNTS.marie.toString('hex'))).toBe(holder);
});

testWith.windows('Windows tells whose an open file is', async () => {
  const { holderOfOpened } = await import('./holderOfOpened');
  const path = join(temporaryFolder(), 'Lettre.pdf');
  writeFileSync(path, '');
  const file = openSync(path, 'r');
  expect(['user', 'shared']).toContain(holderOfOpened(file));
  closeSync(file);
});
