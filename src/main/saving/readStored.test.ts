import { utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { presentVersion } from './fileVersion';
import { readStored } from './readStored';

test('bytes are read again only from the file that they came from', async () => {
  const location = join(temporaryFolder(), 'acte.pdf');
  writeFileSync(location, 'un acte');
  const version = await presentVersion(location);
  const read = async (length: number) => {
    const bytes = await readStored({ location, version, length });
    return bytes && Buffer.from(bytes).toString();
  };
  expect([await read(7), await read(2), await read(8)]).toEqual(['un acte', 'un', undefined]);

  // As long, and of the same date.
  writeFileSync(location, 'un faux');
  utimesSync(location, 1, 1);
  expect(await read(7)).toBeUndefined();
});
