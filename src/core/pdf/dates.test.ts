import { expect, test, vi } from 'vitest';
import { dateAsWritten, isoFromPdfDate, localPdfDate, parsePdfDate } from './dates';

test.each([
  ["D:20261116103000+01'00'", '2026-11-16T09:30', '2026-11-16T09:30'],
  ["20261116120000-05'30", '2026-11-16T17:30', '2026-11-16T17:30'],
  ['D:20261116120000Z', '2026-11-16T12:00', '2026-11-16T12:00'],
  [' D:2026', '2026-01-01T00:00', '2025-12-31T23:00'],
  ['2026-11-16T10:30:00+01:00', '2026-11-16T09:30', '2026-11-16T09:30'],
  ["D:20261116103000 + 01' 00'", '2026-11-16T09:30', '2026-11-16T09:30'],
  ['2026-11-16T10:30:00+01:00', '2026-11-16T09:30', '2026-11-16T09:30'],
  ['D:20261301', '2027-01-01T00:00', '2026-12-31T23:00'],
  ['hier', undefined, undefined],
  ['version 3', undefined, undefined],
])('%j is %s for a document, and %s for an attachment in Paris', (text, universal, local) => {
  vi.stubEnv('TZ', 'Europe/Paris');
  const read = [parsePdfDate(text)?.toISOString(), isoFromPdfDate(text)];
  vi.unstubAllEnvs();
  expect(read.map(iso => iso?.slice(0, 16))).toEqual([universal, local]);
});

test.each([
  ['Europe/Paris', '2024-01-05T23:04:05.900Z', "D:20240106000405+01'00'"],
  ['America/St_Johns', '2024-01-05T23:04:05Z', "D:20240105193405-03'30'"],
  ['Europe/Paris', 'hier', ''],
])('in %s, a file of comments has %j as %j', (zone, iso, written) => {
  vi.stubEnv('TZ', zone);
  const date = localPdfDate(iso);
  vi.unstubAllEnvs();
  expect(date).toBe(written);
});

test.each([
  ["D:20240301003000+14'00'", '2024-03-01T00:30'],
  ['D:00261301', '0027-01-01T00:00'],
  ['hier', undefined],
])('as it is written, %j is %s everywhere', (text, written) => {
  vi.stubEnv('TZ', 'America/St_Johns');
  const date = dateAsWritten(text);
  const local = date && new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
  vi.unstubAllEnvs();
  expect(local).toBe(written);
});
