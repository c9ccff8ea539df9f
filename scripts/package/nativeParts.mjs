// The parts that are no scripts: see src/native/README.md.
import { createHash } from 'node:crypto';
import { copyFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { project } from '../windows/places.mjs';
import { must } from './fetchPackages.mjs';

const SOURCES = join(project, 'src/native');
/** Whatever it warns of is mended, and nothing is needed beside the file. */
const OPTIONS = '-std=c++20 -Os -s -static -municode -D_WIN32_WINNT=0x0A00 -Wall -Wextra -Werror'.split(' ');

/**
 * Compiles them into a folder, as the program looks for them in `resources/outils`.
 * @param {string} folder
 * @param {{ scannerBits?: 32 | 64, sign?: (file: string) => void }} [options] Most drivers of scanners have 32 bits; Wine
 * here runs only 64. What lies within another file has to be signed before.
 */
export function buildNative(folder, { scannerBits = 32, sign = () => {} } = {}) {
  mkdirSync(folder, { recursive: true });
  // A driver may need the memory of a large page several times: these 4 GB instead of 2 hold it. Old ones run code that
  // they have written there themselves, which Windows would else end.
  const memory = scannerBits === 32 ? ['-Wl,--large-address-aware,--disable-nxcompat'] : [];
  const scanner = [join(SOURCES, 'scanner/twain.cpp'), '-lgdiplus', '-lole32', ...memory];
  compile(scanner, join(folder, 'ostrel-outils-32.exe'), scannerBits);
  buildPrinter(join(folder, 'imprimante-changer.exe'), sign);
}

/** @param {string[]} input Sources, libraries and options. @param {string} output @param {32 | 64} [bits] */
const compile = (input, output, bits = 64) =>
  must(`${bits === 32 ? 'i686' : 'x86_64'}-w64-mingw32-g++`, [...OPTIONS, ...input, '-o', output]);

/** The program that installs the printer has its port within. @param {string} output @param {(file: string) => void} sign */
function buildPrinter(output, sign) {
  const source = (/** @type {string} */ name) => join(SOURCES, 'printer', name);
  // The spooler takes a library for a new one by its name.
  const hash = createHash('sha256').update(OPTIONS.join());
  for (const name of ['portMonitor.cpp', 'spoolFolder.h']) hash.update(readFileSync(source(name)));
  const mark = `-DMARK=L"${hash.digest('hex').slice(0, 8)}"`;

  const folder = mkdtempSync(join(tmpdir(), 'ostrel-printer-'));
  try {
    const port = join(folder, 'port.dll');
    compile(
      [mark, '-shared', '-fno-exceptions', '-fno-rtti', source('portMonitor.cpp'), '-lwinspool', '-lntdll'],
      port,
    );
    sign(port);
    const { version } = JSON.parse(readFileSync(join(project, 'package.json'), 'utf8'));
    const numbers = [...version.split(/\D+/), 0, 0, 0].slice(0, 4);
    writeFileSync(join(folder, 'version.h'), `#define VERSION "${version}"\n#define NUMBERS ${numbers}\n`);
    for (const name of ['changePrinter.rc', 'changePrinter.manifest']) copyFileSync(source(name), join(folder, name));
    must('x86_64-w64-mingw32-windres', ['changePrinter.rc', 'facts.o'], folder);
    const sources = ['changePrinter.cpp', 'printerSetUp.cpp'].map(source);
    // Without a console, which would come up for a moment.
    compile([mark, '-mwindows', ...sources, join(folder, 'facts.o')], output);
  } finally {
    rmSync(folder, { recursive: true });
  }
}
