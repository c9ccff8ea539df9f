// The parts that are no scripts: see src/native/README.md.
import { existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { project } from '../windows/places.mjs';
import { must } from './fetchPackages.mjs';

const SOURCES = join(project, 'src/native');
/** Whatever it warns of is mended, and nothing is needed beside the file. */
const OPTIONS = '-std=c++20 -Os -s -static -municode -D_WIN32_WINNT=0x0A00 -Wall -Wextra -Werror'.split(' ');

/**
 * Compiles them into a folder, as the program looks for them in `resources/outils`.
 * @param {string} folder
 * @param {{ scannerBits?: 32 | 64 }} [options] Most drivers of scanners have 32 bits; Wine here runs only 64.
 */
export function buildNative(folder, { scannerBits = 32 } = {}) {
  mkdirSync(folder, { recursive: true });
  /** @param {string} source @param {string} output @param {string[]} libraries */
  const compile = (source, output, libraries, bits = 64) => {
    const compiler = `${bits === 32 ? 'i686' : 'x86_64'}-w64-mingw32-g++`;
    const input = join(SOURCES, source);
    if (existsSync(input)) must(compiler, [...OPTIONS, input, '-o', join(folder, output), ...libraries]);
  };
  // A driver may need the memory of a large page several times: these 4 GB instead of 2 hold it.
  const memory = scannerBits === 32 ? ['-Wl,--large-address-aware'] : [];
  compile('scanner/twain.cpp', 'ostrel-outils-32.exe', ['-lgdiplus', ...memory], scannerBits);
  compile('printer/changePrinter.cpp', 'imprimante-changer.exe', []);
}
