// The collection dictionary of a portfolio (ISO 32000-2, 12.3.5).
import { compact } from '../../shared/compact';
import { attachmentId, type EmbeddedFile, FOLDER_FIELD } from '../document/attachment';
import { extensionOf } from '../document/canOpenAttachment';
import { readEncryption } from '../pdf/encryption/encryptionInfo';
import {
  asDict,
  asFlag,
  asName,
  dictAt,
  entriesOf,
  flagAt,
  nameAt,
  numberAt,
  oneOrManyAt,
  textAt,
} from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFDict } from '../pdf/pdflib';
import { findWord } from '../pdf/strings';
import { type FieldKind, type PortfolioField, type PortfolioLayout, sortByLayout, standardLabel } from './portfolio';
import { readAttachments, readFolderPaths, storedAttachments } from './readAttachments';

/** A folder column is a text column under a key of ours. */
export const SUBTYPES: Readonly<Record<FieldKind, string>> = {
  text: 'S',
  folder: 'S',
  date: 'D',
  number: 'N',
  name: 'F',
  description: 'Desc',
  size: 'Size',
  compressed: 'CompressedSize',
  modified: 'ModDate',
  created: 'CreationDate',
};

const VIEWS = new Map<string | undefined, PortfolioLayout['view']>([
  ['D', 'details'],
  // A view of the other program's own making.
  ['C', 'details'],
  ['T', 'tile'],
  ['H', 'hidden'],
]);

export const viewOf = (collection: PDFDict | undefined) => VIEWS.get(nameAt(collection, 'View')) ?? null;

export function kindOf(key: string, field: PDFDict): FieldKind {
  const kind =
    (Object.keys(SUBTYPES) as FieldKind[]).find(kind => SUBTYPES[kind] === nameAt(field, 'Subtype')) ?? 'text';
  return kind === 'text' && key === FOLDER_FIELD ? 'folder' : kind;
}

/** Null for a document that is no portfolio. */
export function readPortfolio(doc: { catalog: PDFDict }): PortfolioLayout | null {
  const collection = dictAt(doc.catalog, 'Collection');
  if (!collection) return null;
  const sort = dictAt(collection, 'Sort');
  const directions = oneOrManyAt(sort, 'A').map(asFlag);
  const folders = [...readFolderPaths(doc).values()];
  const initialKey = textAt(collection, 'D');
  const initial =
    initialKey === undefined ? undefined : storedAttachments(doc).find(file => file.keyText === initialKey);

  return compact({
    fields: readFields(dictAt(collection, 'Schema')),
    sort: oneOrManyAt(sort, 'S').flatMap((entry, index) => {
      const key = asName(entry);
      return key === undefined ? [] : [{ key, ascending: directions[index] !== false }];
    }),
    view: viewOf(collection),
    initial: initial ? attachmentId(initial) : initialKey,
    tree: folders.length > 0,
    folders: folders.length ? folders.filter(Boolean) : undefined,
  });
}

function readFields(schema: PDFDict | undefined): PortfolioField[] {
  const order = (field: PDFDict) => numberAt(field, 'O') ?? Number.MAX_SAFE_INTEGER;
  return entriesOf(schema)
    .filter((entry): entry is [string, PDFDict] => entry[0] !== 'Type' && !!asDict(entry[1]))
    .sort(([, a], [, b]) => order(a) - order(b))
    .map(([key, field]) => {
      const kind = kindOf(key, field);
      return { key, kind, label: textAt(field, 'N') ?? standardLabel(kind), shown: flagAt(field, 'V') !== false };
    });
}

/** Without opening the file. A catalogue in an object stream can't be seen so. */
export const mayBePortfolio = (bytes: Uint8Array) =>
  ['/Collection', '/ObjStm'].some(word => findWord(bytes, word) >= 0);

/** The portfolio given is the first. Deeper ones are ordinary PDFs, and so are those without any PDF. */
export const MOST_LEVELS = 3;

/** The PDF files of a portfolio in its order, inner portfolios opened. Null unless it is a readable, unprotected one. */
export async function portfolioPdfs(bytes: Uint8Array, level = 1): Promise<EmbeddedFile[] | null> {
  const doc = await openPdf(bytes).catch(() => undefined);
  const layout = doc && readPortfolio(doc);
  if (!doc || !layout || (await readEncryption(bytes))) return null;

  const pdfs: EmbeddedFile[][] = [];
  const files = readAttachments(doc, ({ name }) => extensionOf(name) === 'pdf');
  for (const file of sortByLayout(files, layout.sort, layout.fields)) {
    const inner = level < MOST_LEVELS ? await portfolioPdfs(file.bytes, level + 1) : null;
    const below = (folder?: string) =>
      [file.folder, file.name.slice(0, -'.pdf'.length), folder].filter(Boolean).join('/');
    pdfs.push(inner?.length ? inner.map(pdf => ({ ...pdf, folder: below(pdf.folder) })) : [file]);
  }
  return pdfs.flat();
}
