import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import { startBrowser } from './browserProcess';

testWith.scripts('a browser whose profile another one still has is started again, in any language', async () => {
  const folder = temporaryFolder();
  const path = join(folder, 'browser');
  const script = `#!/bin/sh
    cd '${folder}'
    if mkdir held 2>&-; then echo 'Ouverture dans une session de navigateur existante.'; exit; fi
    printf '{"id":1}\\0' >&4
    grep -qz Browser.close <&3`;
  writeFileSync(path, script, { mode: 0o700 });

  const browser = await startBrowser(path, { profile: join(folder, 'profile') }, []);
  await browser.stop();
  expect(await browser.lastLines()).toBe('');
});

testWith.scripts('a profile that another computer has in use is told as such', async () => {
  const folder = temporaryFolder();
  const path = join(folder, 'browser');
  writeFileSync(path, '#!/bin/sh\nexit 21', { mode: 0o700 });
  await expect(startBrowser(path, { profile: folder }, [])).rejects.toThrow('déjà ouvert sur un autre ordinateur');
});

testWith.scripts('what stood in the fields of its pages goes with the browser, or before the next one', async () => {
  const folder = temporaryFolder();
  const path = join(folder, 'browser');
  const kept = join(folder, 'Default/Sessions/Apps_1');
  mkdirSync(join(kept, '..'), { recursive: true });
  writeFileSync(kept, 'left by a crash');
  const script = `#!/bin/sh
    test -e '${kept}' && exit 1
    mkdir -p '${join(kept, '..')}' && touch '${kept}'
    printf '{"id":1}\\0' >&4
    grep -qz Browser.close <&3`;
  writeFileSync(path, script, { mode: 0o700 });

  const browser = await startBrowser(path, { profile: folder }, []);
  expect(existsSync(kept)).toBe(true);
  await browser.stop();
  expect(existsSync(kept)).toBe(false);
});
