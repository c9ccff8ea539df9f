import { readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { t } from '../i18n';
import { inPostscriptFolder } from './conversionFolders';
import { findGhostscript } from './findPrograms';
import { runProgram } from './runProgram';

/** In bytes: the result, with what the interpreter puts aside. A program in the document could fill the disk. */
const MOST_WRITTEN = 2 * 1024 ** 3;
const EVERY_MS = 1000;

/** The pages of a PostScript or EPS file. Fails with "NOGS" when no interpreter is installed. */
export async function postscriptToPdf(name: string, bytes: Uint8Array, signal: AbortSignal): Promise<Uint8Array> {
  const interpreter = await findGhostscript();
  if (!interpreter) throw new Error('NOGS');
  return inPostscriptFolder(async folder => {
    const isEps = /\.eps$/i.test(name);
    const input = join(folder, isEps ? 'source.eps' : 'source.ps');
    const output = join(folder, 'sortie.pdf');
    await writeFile(input, bytes);
    // The program puts its own files there too.
    const env = { TMPDIR: folder, TEMP: folder, TMP: folder };
    const over = new AbortController();
    const watch = setInterval(async () => {
      if ((await sizeOf(folder)) > MOST_WRITTEN) over.abort();
    }, EVERY_MS);
    try {
      const run = { signal: AbortSignal.any([signal, over.signal]), env };
      await runProgram(interpreter, ghostscriptArgs(input, output, isEps), run);
      return await readFile(output);
    } catch (cause) {
      signal.throwIfAborted();
      if (over.signal.aborted)
        throw new Error(t('« {name} » contient trop de données pour être converti.', { name }), { cause });
      throw new Error(t('Ghostscript n’a pas pu convertir ce fichier.'), { cause });
    } finally {
      clearInterval(watch);
    }
  });
}

async function sizeOf(folder: string) {
  const names = await readdir(folder).catch(() => []);
  const sizes = await Promise.all(
    names.map(name =>
      stat(join(folder, name)).then(
        ({ size }) => size,
        () => 0,
      ),
    ),
  );
  return sizes.reduce((sum, size) => sum + size, 0);
}

const ghostscriptArgs = (input: string, output: string, isEps: boolean) => [
  // The program in the document reaches no file of the workstation.
  '-dSAFER',
  // Nor does it take more memory than this, in KB.
  '-K2000000',
  '-dBATCH',
  '-dNOPAUSE',
  '-dQUIET',
  '-sDEVICE=pdfwrite',
  '-dCompatibilityLevel=1.7',
  ...(isEps ? ['-dEPSCrop'] : []),
  `-sOutputFile=${output}`,
  input,
];
