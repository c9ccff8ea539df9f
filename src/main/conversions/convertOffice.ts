import { mkdir, readFile } from 'node:fs/promises';
import { join, parse } from 'node:path';
import type { OfficeConverter } from '../../bridge/conversions';
import type { OfficeConversionOptions } from '../../bridge/officeOptions';
import { isProtected } from '../../core/office/isProtected';
import { extensionOf } from '../../core/office/officeKind';
import { officeProperties } from '../../core/office/officeProperties';
import type { OfficeConversionResult, OfficeFailure } from '../../core/office/officeResult';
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
export async function detectOffice(): Promise<OfficeConverter | null> {
  if (await findLibreOffice()) return 'libreoffice';
  return process.platform === 'win32' && (await hasMicrosoftOffice()) ? 'microsoft' : null;
}

/** The documents as PDFs, in their order; of one that fails, why. */
export async function convertOffice(
  files: readonly { name: string; bytes: Uint8Array }[],
  options: OfficeConversionOptions,
  run: OfficeRun,
): Promise<(OfficeConversionResult | OfficeFailure)[]> {
  const converter = await detectOffice();
  if (!converter) throw new Error(t('Ni Microsoft Office ni LibreOffice ne sont installés sur ce poste.'));

  const { signal } = run;
  return inOfficeFolder(async folder => {
    const copies = join(folder, 'styles');
    const needsCopy = (document: OfficeDocument) => isStyled(document, options) && !hasStyles(document);
    const copyOf = ({ input }: OfficeDocument) => join(copies, `${parse(input).name}.docx`);
    const taken = new Set<string>();
    let documents = await goOn(files, signal, file => writeDocument(folder, file, taken));
    if (soundOf(documents).some(needsCopy)) await mkdir(copies);

    const program = await findLibreOffice();
    if (program) {
      documents = await goOn(documents, signal, async document => {
        await embedTexts(program, document, signal);
        return document;
      });
      const failures = await convertWithLibreOffice(program, soundOf(documents), options, signal);
      documents = documents.map(document => failures.get(document) ?? document);
      const inputs = soundOf(documents)
        .filter(needsCopy)
        .map(({ input }) => input);
      // Without a copy the PDF only lacks these bookmarks.
      const copying = { target: 'docx', folder: copies, signal };
      if (inputs.length) await runLibreOffice(program, inputs, copying).catch(() => signal.throwIfAborted());
    } else {
      documents = await goOn(documents, signal, async document => {
        const { name, bytes } = document;
        const copy = needsCopy(document) ? copyOf(document) : undefined;
        // It would ask for the password, where the others take a wrong one.
        if (document.kind === 'powerpoint' && (await isProtected(bytes))) throw protectedDocument(name);
        await convertWithMicrosoft(run, document, options, copy).catch(async cause => {
          if (await isProtected(bytes)) throw protectedDocument(name);
          throw new Error(t('« {name} » n’a pas été converti : {text}', { name, text: cause.message }), { cause });
        });
        signal.throwIfAborted();
        return document;
      });
    }

    const results = await goOn(documents, signal, async document => {
      const { name, bytes, pdf } = document;
      const converted = await readFile(pdf).catch(cause => {
        throw notConverted(name, cause);
      });
      const styled = needsCopy(document) ? await readFile(copyOf(document)).catch(() => undefined) : bytes;
      return {
        name: `${name.replace(/\.[^.]*$/, '')}.pdf`,
        bytes: converted,
        ...(options.properties && { properties: await officeProperties(name, bytes) }),
        ...(isStyled(document, options) && {
          paragraphs: styled ? await styledParagraphs(styled, options.styles ?? []) : [],
        }),
      };
    });
    return results.map((result, rank) =>
      result instanceof Error ? { name: files[rank]?.name ?? '', error: result.message } : result,
    );
  });
}

/** Works on all items. One that fails keeps no other back: its error takes its place. */
async function goOn<Item, Result>(
  items: readonly (Item | Error)[],
  signal: AbortSignal,
  work: (item: Item) => Promise<Result>,
): Promise<(Result | Error)[]> {
  const ends: (Result | Error)[] = [];
  for (const item of items) {
    const end = item instanceof Error ? item : await work(item).catch((error: Error) => error);
    signal.throwIfAborted();
    ends.push(end);
  }
  return ends;
}

const soundOf = (documents: readonly (OfficeDocument | Error)[]) =>
  documents.filter((document): document is OfficeDocument => !(document instanceof Error));

const isStyled = ({ kind }: OfficeDocument, { bookmarks, styles }: OfficeConversionOptions) =>
  kind === 'word' && bookmarks === 'styles' && !!styles?.length;
const hasStyles = ({ name }: OfficeDocument) => STYLED.includes(extensionOf(name));
