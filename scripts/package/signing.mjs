#!/usr/bin/env node
// signing.mjs FILE: signs a program with the maker's certificate, wherever he keeps that.
import { spawnSync } from 'node:child_process';
import { must } from './fetchPackages.mjs';

let hasWarned = false;

/** Has the maker's own program sign it, if he names one, and looks at what that has done. */
export function sign(/** @type {string} */ file) {
  const { OSTREL_SIGN: signer, OSTREL_PUBLISHER: publisher } = process.env;
  if (!signer) return;
  must(signer, [file]);
  // Its exit code doesn't count: this computer need not know the authorities that Windows knows.
  const { stdout } = spawnSync('osslsigncode', ['verify', '-ignore-cdp', '-in', file], { encoding: 'utf8' });
  const [, signed, found] = /Current message digest *: (\S+)\s+Calculated message digest *: (\S+)/.exec(stdout) ?? [];
  if (!signed || signed !== found) throw new Error(`${signer} has left ${file} without a valid signature.`);
  const [, subject = ''] = /Signer #0:\s+Subject: (.*)/.exec(stdout) ?? [];
  if (publisher && !`${subject}/`.includes(`/CN=${asShown(publisher)}/`))
    throw new Error(
      `No update would be accepted: OSTREL_PUBLISHER is ${publisher}, and ${file} is signed by ${subject}.`,
    );
  if (/Timestamp is not available/.test(stdout) && !hasWarned) {
    hasWarned = true;
    console.warn('The signatures have no time stamp: Windows refuses them once the certificate has expired.');
  }
}

/** As OpenSSL writes a name. */
const asShown = (/** @type {string} */ name) =>
  Buffer.from(name)
    .toString('latin1')
    .replace(/[^ -~]/g, byte => `\\x${byte.charCodeAt(0).toString(16).toUpperCase()}`);

if (process.argv[1] === import.meta.filename) sign(process.argv[2] ?? '');
