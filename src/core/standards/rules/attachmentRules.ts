import { mimeOf } from '../../attachments/mimeOf';
import { embeddedStream, fileNameOf, mimeTypeOf } from '../../attachments/readAttachments';
import { t } from '../../i18n';
import { pdfaPartIn } from '../../metadata/pdfaPart';
import { familyOf } from '../../metadata/standard';
import { deleteEntries, dictAt, itemsAt, nameAt, setEntry, textAt } from '../../pdf/objects';
import { type PDFDict, type PDFObject, PDFRawStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import { hexText, textString } from '../../pdf/textString';
import { dictsOf } from '../inspection/dicts';
import type { Inspection } from '../inspection/inspection';
import { type Rule, rulesOf } from './rule';

/** What names files that are in the document, wherever it stands. */
const embeddedFiles = (seen: Inspection): PDFDict[] =>
  seen.once(dictsOf).filter(dict => dictAt(dict, 'EF') && embeddedStream(dict));

/** What some part of the document says to be its own. */
const associated = (seen: Inspection): ReadonlySet<PDFObject | undefined> =>
  new Set(seen.once(dictsOf).flatMap(dict => itemsAt(dict, 'AF').map(file => seen.doc.context.lookup(file))));

/** A type and a subtype. */
const MIME_TYPE = /^[\w.+-]+\/[\w.+-]+$/;

const nameOf = (file: PDFDict) => fileNameOf(file) ?? t('sans nom');
const join = (names: readonly string[]) => ({ join: names.join(', ') });

const RULES: readonly Rule<PDFDict>[] = [
  {
    line: 'attachments',
    asked: { 'A-1': '6.1.11' },
    isKept: () => false,
    nameOf,
    says: names => t('Pièces jointes, interdites à ce niveau : {join}.', join(names)),
  },
  {
    line: 'attachments',
    asked: { 'A-2': '6.8', 'A-4': '6.9' },
    // Part 3 lets anything in.
    isKept: (file, _, standard) =>
      ['A-4e', 'A-4f'].includes(standard) ||
      (familyOf(standard) === 'A-2' ? [1, 2] : [1, 2, 4]).includes(declaredPart(file)),
    nameOf,
    says: names => t('Pièces jointes qui ne sont pas elles-mêmes des PDF/A : {join}.', join(names)),
  },
  {
    line: 'attachments',
    asked: { 'A-2': '6.8', 'A-3': '6.8', 'A-4': '6.9', 'UA-1': '7.11' },
    isKept: file => !!textAt(file, 'F') && !!textAt(file, 'UF'),
    mend(file) {
      const name = nameOf(file);
      if (!textAt(file, 'F')) setEntry(file, 'F', textString(name));
      if (!textAt(file, 'UF')) setEntry(file, 'UF', hexText(name));
      return true;
    },
    nameOf,
    says: names => t('Pièces jointes dont le nom est incomplet : {join}.', join(names)),
  },
  {
    line: 'attachments',
    asked: { 'A-3': '6.8', 'A-4': '6.9' },
    isKept(file) {
      const stream = embeddedStream(file);
      return !!stream && MIME_TYPE.test(mimeTypeOf(stream) ?? '');
    },
    mend(file) {
      const stream = embeddedStream(file);
      if (stream) setEntry(stream.dict, 'Subtype', mimeOf(nameOf(file)));
      return !!stream;
    },
    nameOf,
    says: names => t('Pièces jointes dont le type n’est pas indiqué : {join}.', join(names)),
  },
  {
    line: 'attachments',
    asked: { 'A-3': '6.8', 'A-4': '6.9' },
    isKept: (file, seen) => !!nameAt(file, 'AFRelationship') && seen.once(associated).has(file),
    mend(file, seen) {
      if (!nameAt(file, 'AFRelationship')) setEntry(file, 'AFRelationship', 'Unspecified');
      const { catalog, context } = seen.doc;
      if (!seen.once(associated).has(file))
        setEntry(catalog, 'AF', [...itemsAt(catalog, 'AF'), context.getObjectRef(file) ?? context.register(file)]);
      return true;
    },
    nameOf,
    says: names => t('Pièces jointes sans lien déclaré avec le document : {join}.', join(names)),
  },
];

/** Of PDF/A, by the metadata of an attached PDF file; 0 for any other file. */
function declaredPart(file: PDFDict): number {
  const bytes = readableBytes(embeddedStream(file)) ?? new Uint8Array();
  const text = latin1(bytes);
  if (!text.startsWith('%PDF-')) return 0;
  if (pdfaPartIn(text)) return pdfaPartIn(text);
  for (const { index } of text.matchAll(/\/Subtype\s*\/XML\b/g)) {
    const start = /stream\r?\n/g;
    start.lastIndex = index;
    if (!start.test(text)) return 0;
    const packed = bytes.subarray(start.lastIndex, text.indexOf('endstream', start.lastIndex));
    const stream = PDFRawStream.of(file.context.obj({ Filter: 'FlateDecode' }), packed);
    const part = pdfaPartIn(latin1(readableBytes(stream) ?? new Uint8Array()));
    if (part) return part;
  }
  return 0;
}

const attachmentsKey = ({ doc }: Inspection) => dictAt(dictAt(doc.catalog, 'Names'), 'EmbeddedFiles');

/** Even for no file. */
const documentRules: readonly Rule<Inspection>[] = [
  {
    line: 'attachments',
    asked: { 'A-1': '6.1.11' },
    isKept: seen => !attachmentsKey(seen) && !seen.once(dictsOf).some(dict => dictAt(dict, 'EF')),
    mend(seen) {
      deleteEntries(dictAt(seen.doc.catalog, 'Names'), 'EmbeddedFiles');
      for (const dict of seen.once(dictsOf)) if (!embeddedStream(dict)) deleteEntries(dict, 'EF');
      return true;
    },
    says: () => t('Le document a une liste de pièces jointes, interdite à ce niveau.'),
  },
  {
    line: 'attachments',
    asked: { 'A-4': '6.9' },
    isKept: (seen, _, standard) => standard !== 'A-4f' || !!attachmentsKey(seen),
    says: () => t('Le document n’a aucune pièce jointe : PDF/A-4f est fait pour en avoir.'),
  },
];

export const attachmentRules = [rulesOf(embeddedFiles, RULES), rulesOf<Inspection>(seen => [seen], documentRules)];
