import { mkdir, readFile } from 'node:fs/promises';
import { join, parse } from 'node:path';
import type { OfficeConverter } from '../../bridge/conversions';
import type { OfficeConversionOptions } from '../../bridge/officeOptions';
import { isProtected } from '../../core/office/isProtected';
import { extensionOf, kindOf } from '../../core/office/officeKind';
import { officeProperties } from '../../core/office/officeProperties';
import type { OfficeConversionResult } from '../../core/office/officeResult';
import { styledParagraphs } from '../../core/office/styledParagraphs';
import { t } from '../i18n';
import type { RunTool } from '../tools/runTool';
import { inOfficeFolder } from './conversionFolders';
import { embedTexts } from './embedTexts';
import { findLibreOffice } from './findPrograms';
import { convertWithLibreOffice, notConverted, protectedDocument, runLibreOffice } from './libreOffice';
import { convertWithMicrosoft, hasMicrosoftOffice } from './microsoftOffice';
import { type OfficeDocument, writeDocument } from './officeDocument';

export interface OfficeRun {
  runTool: RunTool;
  signal: AbortSignal;
}

/** Whose styles are read from the document itself. For the others the office suite makes a .docx copy. */
const STYLED = ['.docx', '.docm', '.odt'];

/** Null when none is installed. */
export async function detectOffice(signal: AbortSignal): Promise<OfficeConverter | null> {
  if (await findLibreOffice()) return 'libreoffice';
  return process.platform === 'win32' && (await hasMicrosoftOffice(signal)) ? 'microsoft' : null;
}

/** The documents as PDFs, in their order. The first one that fails ends all, and is named. */
export async function convertOffice(
  files: readonly { name: string; bytes: Uint8Array }[],
  options: OfficeConversionOptions,
  run: OfficeRun,
): Promise<OfficeConversionResult[]> {
  const converter = await detectOffice(run.signal);
  if (!converter) throw new Error(t('Ni Microsoft Office ni LibreOffice ne sont installés sur ce poste.'));
  for (const { name } of files) kindOf(name);

  return inOfficeFolder(async folder => {
    const taken = new Set<string>();
    const documents: OfficeDocument[] = [];
    for (const file of files) documents.push(await writeDocument(folder, file, taken));
    const copies = join(folder, 'styles');
    const withCopy = documents.filter(document => isStyled(document, options) && !hasStyles(document));
    const copyOf = ({ input }: OfficeDocument) => join(copies, `${parse(input).name}.docx`);
    if (withCopy.length) await mkdir(copies);

    const program = await findLibreOffice();
    if (program) {
      for (const document of documents) await embedTexts(program, document, run.signal);
      await convertWithLibreOffice(program, documents, options, run.signal);
      const inputs = withCopy.map(({ input }) => input);
      const copying = { target: 'docx', folder: copies, signal: run.signal };
      // Without a copy the PDF only lacks these bookmarks.
      if (inputs.length) await runLibreOffice(program, inputs, copying).catch(() => run.signal.throwIfAborted());
    } else {
      for (const document of documents) {
        const { name, bytes } = document;
        const copy = withCopy.includes(document) ? copyOf(document) : undefined;
        await convertWithMicrosoft(run.runTool, document, options, copy).catch(async cause => {
          if (await isProtected(bytes)) throw protectedDocument(name);
          throw new Error(t('« {name} » n’a pas été converti : {text}', { name, text: cause.message }), { cause });
        });
        run.signal.throwIfAborted();
      }
    }

    const results: OfficeConversionResult[] = [];
    for (const document of documents) {
      const { name, bytes, pdf } = document;
      const converted = await readFile(pdf).catch(cause => {
        throw notConverted(name, cause);
      });
      const styled = withCopy.includes(document) ? await readFile(copyOf(document)).catch(() => undefined) : bytes;
      results.push({
        name: `${name.replace(/\.[^.]*$/, '')}.pdf`,
        bytes: converted,
        ...(options.properties && { properties: await officeProperties(name, bytes) }),
        ...(isStyled(document, options) && {
          paragraphs: styled ? await styledParagraphs(styled, options.styles ?? []) : [],
        }),
      });
    }
    return results;
  });
}

const isStyled = ({ kind }: OfficeDocument, { bookmarks, styles }: OfficeConversionOptions) =>
  kind === 'word' && bookmarks === 'styles' && !!styles?.length;
const hasStyles = ({ name }: OfficeDocument) => STYLED.includes(extensionOf(name));
