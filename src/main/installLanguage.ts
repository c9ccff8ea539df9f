import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { LanguageCode } from '../core/i18n';
import { languageOfInstaller } from '../core/installLanguage';

/** Left by the installer beside the program's `dist`. A development tree has none. */
const FILE = join(import.meta.dirname, '../../langue-installation.txt');

let known: LanguageCode | null | undefined;

/** The language in which the program was installed. */
export function installLanguage(): LanguageCode | null {
  if (known === undefined) known = readInstallLanguage();
  return known;
}

function readInstallLanguage() {
  try {
    return languageOfInstaller(readFileSync(FILE, 'utf8'));
  } catch {
    return null;
  }
}
