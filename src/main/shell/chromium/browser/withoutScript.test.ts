import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { withoutScript } from './withoutScript';

const ADDED = 'export CHROMIUM_FLAGS="$CHROMIUM_FLAGS';

test.runIf(process.platform === 'linux').each([
  ['nothing', '# --disable-gpu\n', []],
  [
    'flags',
    `${ADDED} --lang=de  --disable-gpu"\n\n${ADDED} --disable-pings"\n`,
    ['--lang=de', '--disable-gpu', '--disable-pings'],
  ],
  ['a command', `${ADDED} --lang=$(cat /etc/lang)"`, null],
  ['a variable', 'export LIBGL_ALWAYS_SOFTWARE=1', null],
])('Debian’s browser keeps what its administrator has added: %s', (_, settings, added) => {
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'office'), settings);
  writeFileSync(join(folder, 'apikeys'), 'export GOOGLE_API_KEY="a"');
  const { program, flags } = withoutScript('/usr/bin/chromium', folder);
  expect(program).toBe(added ? '/usr/lib/chromium/chromium' : '/usr/bin/chromium');
  expect(flags.filter(flag => flag !== '--disable-dev-shm-usage')).toEqual(added ?? []);
});
