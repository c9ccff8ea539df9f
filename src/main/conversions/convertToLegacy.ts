import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { t } from '../i18n';
import { inOfficeFolder } from './conversionFolders';
import { detectOffice, type OfficeRun } from './convertOffice';
import { findLibreOffice } from './findPrograms';
import { runLibreOffice } from './libreOffice';
import { microsoftOffice } from './microsoftOffice';

const SOURCES = new Map([
  ['doc', 'docx'],
  ['xls', 'xlsx'],
]);

/** Makes a "doc" of a .docx document, or an "xls" of an .xlsx workbook. */
export async function convertToLegacy(bytes: Uint8Array, target: string, run: OfficeRun): Promise<Uint8Array> {
  const source = SOURCES.get(target);
  if (!source) throw new Error(t('Format refusé : {target}', { target }));
  if (!(await detectOffice())) {
    throw new Error(
      t('Ni Microsoft Office ni LibreOffice ne sont installés sur ce poste : format 97-2003 impossible.'),
    );
  }
  return inOfficeFolder(async folder => {
    const [input, output] = [source, target].map(extension => join(folder, `document.${extension}`)) as [
      string,
      string,
    ];
    await writeFile(input, bytes);
    const fail = (cause: unknown) => {
      run.signal.throwIfAborted();
      throw new Error(t("La conversion au format .{target} n'a pas produit de fichier.", { target }), { cause });
    };
    const program = await findLibreOffice();
    // An office suite that was ended can leave half a file.
    if (program) await runLibreOffice(program, [input], { target, folder, signal: run.signal }).catch(fail);
    else await microsoftOffice(run, 'office-ancien', ['--entree', input, '--sortie', output, '--type', target]);
    run.signal.throwIfAborted();
    return readFile(output).catch(fail);
  });
}
