import { writeFile } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { readText } from '../../core/document/readText';
import { extensionOf, kindOf, type OfficeKind } from '../../core/office/officeKind';
import { separatorOf } from '../../core/office/tableText';
import { targetIn } from '../folders/targetIn';
import { t } from '../i18n';
import { cleanDocument } from './cleanDocument';

/** A document as it lies in the folder of its conversion. */
export interface OfficeDocument {
  /** Name and bytes are those of the user's file. */
  name: string;
  bytes: Uint8Array;
  kind: OfficeKind;
  input: string;
  /** Beside it, and nowhere else: LibreOffice names it so. */
  pdf: string;
  /** How LibreOffice is to read it, where it can't tell by itself. */
  readAs?: string;
}

/** In characters: Windows takes no path above 260. */
const LONGEST_NAME = 80;
const COLUMNS = 500;
/** Every cell as it is written: "01000" is a postal code, and 12,50 an amount. */
const AS_TEXT = Array.from({ length: COLUMNS }, (_, index) => `${index + 1}/2`).join('/');
const UTF8 = 76;
const isHtml = (text: string) => /^\s*<(?!\?xml)/.test(text);

/**
 * Writes the document under its own name, which pages can show: `taken` are those of the others, in lower case. What
 * an office suite would load from elsewhere is gone.
 */
export async function writeDocument(
  folder: string,
  file: { name: string; bytes: Uint8Array },
  taken: Set<string>,
): Promise<OfficeDocument> {
  const kind = kindOf(file.name);
  const extension = extensionOf(file.name);
  const stem = parse(targetIn('', file.name)).name.slice(0, LONGEST_NAME).trim() || 'document';
  let base = stem;
  for (let number = 2; taken.has(base.toLowerCase()); number++) base = `${stem} (${number})`;
  taken.add(base.toLowerCase());

  const input = join(folder, base + extension);
  const { content, readAs } = await prepared(file, extension, kind);
  await writeFile(input, content);
  return { ...file, kind, input, pdf: join(folder, `${base}.pdf`), ...(readAs && { readAs }) };
}

async function prepared({ name, bytes }: { name: string; bytes: Uint8Array }, extension: string, kind: OfficeKind) {
  const text = extension === '.csv' || extension === '.txt' ? readText(bytes) : undefined;
  if (text !== undefined && extension === '.txt') return { content: `\ufeff${text}` };
  if (text !== undefined) {
    const [, declared] = /^sep=(.)\n/i.exec(text) ?? [];
    const separator = declared ?? separatorOf(text);
    const codes = [separator, '"'].map(character => character.charCodeAt(0));
    return {
      content: declared ? text.slice(6) : text,
      readAs: `CSV:${codes.join(',')},${UTF8},1,${AS_TEXT}`,
    };
  }
  const cleaned = await cleanDocument(bytes).catch(cause => {
    if (!(cause instanceof RangeError)) throw cause;
    throw new Error(t('« {name} » contient trop de données pour être converti.', { name }), { cause });
  });
  const beginning = kind === 'word' ? readText(cleaned.subarray(0, 1000)) : undefined;
  return { content: cleaned, ...(beginning && isHtml(beginning) && { readAs: 'HTML (StarWriter)' }) };
}
