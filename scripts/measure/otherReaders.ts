// What other programs make of a file.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { qpdf } from '../../test/inventory';

const POPPLER_LIMIT_MS = 20_000;

export function digest(page: string) {
  return createHash('md5').update(page).digest('hex');
}

/**
 * Answers with what the program prints, as latin1, so that each byte of a picture becomes one
 * character. Anything but exit code 0, the time limit included, gives undefined. An empty password
 * adds no options.
 */
export function poppler(command: string, password: string, ...args: string[]) {
  const limits = { encoding: 'latin1', timeout: POPPLER_LIMIT_MS, maxBuffer: 1 << 28 } as const;
  const passwords = password ? ['-upw', password, '-opw', password] : [];
  const { status, stdout } = spawnSync(command, ['-q', ...passwords, ...args], limits);
  return status === 0 ? stdout : undefined;
}

/** Without the file's name, and the numbers of objects and offsets. */
export function complaints(pdf: string, password: string) {
  const { stdout, stderr } = qpdf(`--password=${password}`, '--check', pdf);
  return complaintsIn(`${stdout}\n${stderr}`, pdf);
}

export function complaintsIn(told: string, pdf: string) {
  // Other lines are dropped. Then “WARNING: a.pdf: object 12 0” becomes “WARNING: : object 0 0”,
  // so complaints about differently numbered objects compare as equal.
  const lines = told.split('\n').filter(line => /^(WARNING|ERROR|qpdf:)/.test(line));
  return lines.map(line => line.replaceAll(pdf, '').replace(/\d+/g, '0'));
}
