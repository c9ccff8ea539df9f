import { mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { inflateRaw } from 'node:zlib';
import { embeddedTexts } from '../../core/office/embeddedTexts';
import { replaceEntries } from '../../core/zip/replaceEntries';
import { entriesByName, type ZipEntry } from '../../core/zip/zipEntries';
import { groupBy } from '../../shared/groupBy';
import { t } from '../i18n';
import { runLibreOffice } from './libreOffice';
import { type OfficeDocument, writeDocument } from './officeDocument';

const PACKAGE = [0x50, 0x4b];
const LONGEST_TEXT = 256 * 1024 ** 2;

/**
 * Of the texts that lie in a Word document as parts of their own, LibreOffice shows those in Word's format, and leaves
 * the others out without a word. So it makes such documents of them first.
 */
export async function embedTexts(program: string, document: OfficeDocument, signal: AbortSignal) {
  if (document.kind !== 'word' || !(await embeddedTexts(entriesByName(document.bytes))).length) return;
  // Without what it would have loaded.
  const bytes = await readFile(document.input);
  const parts = entriesByName(bytes);
  const folder = await mkdtemp(join(dirname(document.input), 'textes-'));
  const failed = (cause: unknown) => {
    throw notEmbedded(document.name, cause);
  };

  const { embeddedPage } = await import('../../core/office/embeddedPage');
  const texts: { part: ZipEntry; text: OfficeDocument }[] = [];
  for (const part of await embeddedTexts(parts)) {
    const content = await contentOf(part).catch(failed);
    if (PACKAGE.every((byte, at) => content[at] === byte)) continue;
    const isPlain = /\.txt$/i.test(part.name);
    const page = isPlain ? undefined : await embeddedPage(content);
    const file = {
      name: `${texts.length}${isPlain ? '.txt' : '.doc'}`,
      bytes: page ? new TextEncoder().encode(page) : content,
    };
    texts.push({ part, text: await writeDocument(folder, file, new Set()) });
  }
  if (!texts.length) return;

  for (const group of groupBy(texts, ({ text }) => text.readAs).values()) {
    const inputs = group.map(({ text }) => text.input);
    const run = { target: 'docx', folder, readAs: group[0]?.text.readAs, signal };
    await runLibreOffice(program, inputs, run).catch(() => signal.throwIfAborted());
  }
  const replaced = new Map<ZipEntry, Uint8Array>();
  for (const [index, { part }] of texts.entries())
    replaced.set(part, await readFile(join(folder, `${index}.docx`)).catch(failed));
  await writeFile(document.input, replaceEntries(bytes, [...parts.values()], replaced));
}

const contentOf = async ({ packed, deflated }: ZipEntry): Promise<Uint8Array> =>
  deflated ? promisify<Uint8Array, object, Buffer>(inflateRaw)(packed, { maxOutputLength: LONGEST_TEXT }) : packed;

const notEmbedded = (name: string, cause: unknown) =>
  new Error(
    t(
      '« {name} » contient un texte d’un autre format, que LibreOffice ne peut pas reprendre : ouvrez-le dans Word, enregistrez-en une copie et convertissez celle-ci.',
      { name },
    ),
    { cause },
  );
