/*
 * Builds the installer in a process of its own, with a throwaway authority and maker, and checks
 * that the programs in the output bear a signature that leads back to that authority. A small
 * shell script does the signing and notes each path it is given, which later shows the order of
 * signing.
 */
import { execFile } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { WINE } from '../../scripts/windows/places.mjs';
import { newAuthority, newMaker, writeIdentity } from '../signedProgram';
import { temporaryFolder } from '../temporaryFolder';

/**
 * Rejects when a command ends with an error, so a failed build or check fails the test.
 */
const run = promisify(execFile);
const MODULE = join(import.meta.dirname, '../../scripts/package/makeInstaller.mjs');

test.runIf(existsSync(WINE))(
  'the installer has all parts, and each program in it bears its maker’s signature',
  async () => {
    const folder = temporaryFolder();
    const authority = newAuthority('Autorité');
    const options = writeIdentity(join(folder, 'maker'), newMaker('Éditeur', authority), authority).join(' ');
    const signer = join(folder, 'sign');
    // Signs into a second file and then moves it over the first, as the input cannot be its own
    // output.
    const script = `#!/bin/sh\necho "$1" >> ${join(folder, 'signed')}\nosslsigncode sign ${options} -in "$1" -out "$1.new" && mv "$1.new" "$1"\n`;
    writeFileSync(signer, script, { mode: 0o755 });

    const output = join(folder, 'installer');
    // Without the packing that takes a minute.
    const given = JSON.stringify([output, ['-XSetCompressor /FINAL zlib']]);
    // The arguments travel as JSON inside the code, which keeps quotes and accents in paths
    // intact.
    const code = `import(${JSON.stringify(MODULE)}).then(({ makeInstaller }) => makeInstaller(...${given}))`;
    await run(process.execPath, ['-e', code], {
      env: { ...process.env, OSTREL_SIGN: signer, OSTREL_PUBLISHER: 'Éditeur' },
    });
    const files = readdirSync(output, { recursive: true }).map(String);
    const programs = files.filter(path => /^(program\/|Ostrel).*\.(exe|node)$/.test(path));
    // Without this, an empty list would pass the loop below unchecked.
    expect(programs.length).toBeGreaterThan(5);
    for (const program of programs)
      await run('osslsigncode', ['verify', '-CAfile', join(folder, 'maker.crt'), '-in', join(output, program)]);
    // The uninstaller comes right before the installer, which then holds it.
    const [uninstaller] = readFileSync(join(folder, 'signed'), 'utf8').trimEnd().split('\n').slice(-2);
    expect(uninstaller).not.toContain(output);
  },
);
