import { attachmentId } from '../document/attachment';
import { t } from '../i18n';
import { dictAt, ensureDict, entryAt, pdfName, setEntries, setEntry } from '../pdf/objects';
import { type PDFDict, type PDFDocument, PDFNumber, type PDFObject, type PDFRef } from '../pdf/pdflib';
import { hexText, textString } from '../pdf/textString';
import { knownFolders, lastName, parentPath } from './folders';
import { type FieldKind, isFieldKey, type PortfolioLayout, pdfDateText, typedNumber } from './portfolio';
import { readFolders } from './readAttachments';
import { kindOf, SUBTYPES, viewOf } from './readPortfolio';
import { type AttachmentOptions, type FileToWrite, writeAttachments } from './writeAttachments';

const VIEW_NAMES = { details: 'D', tile: 'T', hidden: 'H' } as const;
const LAST_FOLDER_NUMBER = 2 ** 31 - 1;

/** Writes the attachments and the collection. What another program has put into the collection beside stays. */
export function writePortfolio(
  doc: PDFDocument,
  attachments: readonly FileToWrite[],
  layout: PortfolioLayout,
  originals?: AttachmentOptions['originals'],
) {
  const collection = ensureDict(doc.catalog, 'Collection');
  const oldSchema = dictAt(collection, 'Schema');
  const isWritable = (key: string) => isFieldKey(key) || !!dictAt(oldSchema, key);
  const paths = layout.tree ? knownFolders(attachments, layout.folders) : [];
  const numbers = new Map(paths.map((path, index) => [path, index + 1]));

  const keys = writeAttachments(doc, attachments, {
    originals,
    keyOf: ({ folder = '' }, usual) => (numbers.has(folder) ? `<${numbers.get(folder)}>${usual}` : usual),
    itemOf: (key, value) =>
      isWritable(key) ? itemObject(layout.fields.find(field => field.key === key)?.kind, value) : undefined,
  });
  const initial = attachments.find(attachment => attachmentId(attachment) === layout.initial);
  if (layout.view !== viewOf(collection))
    setEntry(collection, 'View', layout.view ? VIEW_NAMES[layout.view] : undefined);
  setEntries(collection, {
    Type: 'Collection',
    Schema: layout.fields.length ? schemaFor(doc, layout, oldSchema, isWritable) : undefined,
    Sort: sortFor(layout.sort.filter(({ key }) => isWritable(key))),
    D: initial && keys.get(initial),
    Folders: layout.tree ? writeFolders(doc, paths) : undefined,
  });
  return keys;
}

/** A value of a column as it is written; nothing for one that doesn't fit the column. */
export function itemObject(kind: FieldKind | undefined, value: string | number): PDFObject | undefined {
  if (kind === 'date') {
    const date = pdfDateText(`${value}`);
    return date ? textString(date) : undefined;
  }
  if (typeof value === 'string' && kind !== 'number') return value.trim() ? hexText(value) : undefined;
  return Number.isFinite(typedNumber(value)) ? PDFNumber.of(typedNumber(value)) : undefined;
}

function schemaFor(
  doc: PDFDocument,
  { fields }: PortfolioLayout,
  old: PDFDict | undefined,
  isWritable: (key: string) => boolean,
) {
  const schema = doc.context.obj({ Type: 'CollectionSchema' });
  for (const [index, { key, kind, label, shown }] of fields.entries()) {
    if (!isWritable(key)) continue;
    const field = dictAt(old, key)?.clone() ?? doc.context.obj({});
    if (!entryAt(field, 'Subtype') || kindOf(key, field) !== kind) setEntry(field, 'Subtype', SUBTYPES[kind]);
    setEntries(field, { Type: 'CollectionField', N: hexText(label), O: index + 1, V: shown ? undefined : false });
    setEntry(schema, key, field);
  }
  return schema;
}

function sortFor(sort: PortfolioLayout['sort']) {
  const [first] = sort;
  if (!first) return undefined;
  const isSimple = sort.length === 1 || sort.every(({ ascending }) => ascending);
  return {
    Type: 'CollectionSort',
    S: sort.length === 1 ? pdfName(first.key) : sort.map(({ key }) => pdfName(key)),
    A: isSimple ? first.ascending : sort.map(({ ascending }) => ascending),
  };
}

/** The paths are sorted, and numbered from 1 in that order. Gives the root. */
function writeFolders(doc: PDFDocument, paths: readonly string[]): PDFRef {
  const { context, catalog } = doc;
  const old = new Map(Array.from(readFolders(doc), ([dict, path]) => [path, dict]));
  const refs = new Map(['', ...paths].map(path => [path, context.nextRef()]));
  const firstIn = (parent: string, from = 0) =>
    refs.get(paths.slice(from).find(path => parentPath(path) === parent) as string);

  for (const [number, [path, ref]] of [...refs].entries()) {
    const folder = old.get(path)?.clone() ?? context.obj({});
    setEntries(folder, {
      Type: 'Folder',
      ID: number,
      Name: hexText(path ? lastName(path) : t('Porte-documents')),
      Parent: path ? refs.get(parentPath(path)) : undefined,
      Child: firstIn(path),
      Next: path ? firstIn(parentPath(path), number) : undefined,
      Free: path ? undefined : [paths.length + 1, LAST_FOLDER_NUMBER],
    });
    context.assign(ref, folder);
  }
  const extensions = ensureDict(catalog, 'Extensions');
  if (!entryAt(extensions, 'ADBE')) setEntry(extensions, 'ADBE', { BaseVersion: '1.7', ExtensionLevel: 3 });
  return refs.get('') as PDFRef;
}
