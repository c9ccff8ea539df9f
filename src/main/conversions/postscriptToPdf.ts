import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { t } from '../i18n';
import { inPostscriptFolder } from './conversionFolders';
import { findGhostscript } from './findPrograms';
import { runProgram } from './runProgram';

/** The pages of a PostScript or EPS file. Fails with "NOGS" when no interpreter is installed. */
export async function postscriptToPdf(name: string, bytes: Uint8Array, signal: AbortSignal): Promise<Uint8Array> {
  const interpreter = await findGhostscript();
  if (!interpreter) throw new Error('NOGS');
  return inPostscriptFolder(async folder => {
    const isEps = /\.eps$/i.test(name);
    const input = join(folder, isEps ? 'source.eps' : 'source.ps');
    const output = join(folder, 'sortie.pdf');
    await writeFile(input, bytes);
    // It puts its own files there too.
    const env = { TMPDIR: folder, TEMP: folder, TMP: folder };
    try {
      await runProgram(interpreter, ghostscriptArgs(input, output, isEps), { signal, env });
      return await readFile(output);
    } catch (cause) {
      signal.throwIfAborted();
      throw new Error(t('Ghostscript n’a pas pu convertir ce fichier.'), { cause });
    }
  });
}

export const ghostscriptArgs = (input: string, output: string, isEps: boolean) => [
  // The program in the document reaches no file of the workstation.
  '-dSAFER',
  '-dBATCH',
  '-dNOPAUSE',
  '-dQUIET',
  '-sDEVICE=pdfwrite',
  '-dCompatibilityLevel=1.7',
  ...(isEps ? ['-dEPSCrop'] : []),
  `-sOutputFile=${output}`,
  input,
];
