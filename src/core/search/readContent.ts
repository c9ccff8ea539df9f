// What a file holds for a search, whether it is searched at once or kept in an index.
import { compact, unlessEmpty } from '../../shared/compact';
import { fileNameOf, storedAttachments } from '../attachments/readAttachments';
import { formFields, type NamedField } from '../forms/signatureFields';
import { destOf, resolverOf } from '../links/destinations';
import { outlineNodes } from '../links/outlineTree';
import { isGarbled } from '../ocr/words/isGarbled';
import { annotations } from '../pdf/annotations';
import { dateAsWritten } from '../pdf/dates';
import {
  asList,
  asName,
  asNumber,
  asText,
  dictAt,
  entriesOf,
  infoOf,
  inheritedAt,
  nameAt,
  textAt,
} from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFPage } from '../pdf/pdflib';
import { decodeNameText } from '../pdf/textString';
import { isUntold } from '../pdfFonts/untold';
import { linesOfText } from '../text/plainText';
import { salvageWholeText } from '../text/readPageText';
import type { IndexedContent } from './embeddedIndex';
import type { StoredProps } from './fileHits';
import type { IndexContentFlags } from './indexedKinds';
import { signatureText } from './signatureText';

/** Nothing is told of its letters. */
const isMute = (line: string) => Array.from(line).every(character => !character.trim() || isUntold(character));

export const textOfPage = (page: PDFPage) =>
  linesOfText(salvageWholeText(page))
    // What has a word is worth keeping, and is told fast.
    .filter(line => /\p{L}{3}/u.test(line) || (!isMute(line) && !isGarbled(line)))
    .join('\n');

/** All but the texts of the pages. What a sound file has wrong counts as absent. */
export function readBesidePages(doc: PDFDocument, kinds: IndexContentFlags): Omit<IndexedContent, 'pages'> {
  const pages = doc.getPages();
  const comments = kinds.comments ? pages.map(page => listed(() => commentsOn(page)).join('\n')) : [];
  const fields = kinds.fields || kinds.signatures ? listed(() => formFields(doc)) : [];
  return compact<Omit<IndexedContent, 'pages'>>({
    props: { ...documentProps(doc) },
    comments: comments.some(Boolean) ? comments : undefined,
    bookmarks: kinds.bookmarks ? unlessEmpty(listed(() => bookmarksOf(doc))) : undefined,
    attachments: kinds.attachments ? unlessEmpty(listed(() => attachmentsOf(doc))) : undefined,
    signatures: kinds.signatures
      ? unlessEmpty(fields.flatMap(({ type, name, part }) => (type === 'Sig' ? signatureText(name, part.dict) : [])))
      : undefined,
    fields: kinds.fields ? unlessEmpty(fields.flatMap(answerOf)) : undefined,
  });
}

function listed<Item>(read: () => readonly Item[]): readonly Item[] {
  try {
    return read();
  } catch {
    return [];
  }
}

const joined = (separator: string, ...parts: readonly (string | undefined)[]) => parts.filter(Boolean).join(separator);

const NO_COMMENTS = ['Link', 'Widget', 'Popup'];

const commentsOn = (page: PDFPage) =>
  annotations(page).flatMap(({ dict }) => {
    const text = joined(' : ', textAt(dict, 'T'), textAt(dict, 'Contents'));
    return text && !NO_COMMENTS.includes(nameAt(dict, 'Subtype') ?? '') ? text : [];
  });

function bookmarksOf(doc: PDFDocument) {
  const resolver = resolverOf(doc);
  return outlineNodes(doc).map(({ dict }) => ({
    title: textAt(dict, 'Title') ?? '',
    page: (resolver.resolve(destOf(dict))?.pageIndex ?? -1) + 1 || null,
  }));
}

function attachmentsOf(doc: PDFDocument) {
  const inDocument = storedAttachments(doc).map(({ name, specification }) =>
    joined(' — ', name, textAt(specification, 'Desc')),
  );
  const onPages = doc.getPages().flatMap(page =>
    annotations(page).flatMap(({ dict }) => {
      const specification = dictAt(dict, 'FS');
      const name = specification && fileNameOf(specification);
      return name ? joined(' — ', name, textAt(dict, 'Contents')) : [];
    }),
  );
  return [...new Set([...inDocument, ...onPages])];
}

/** Bits of /Ff: a password, which is typed unseen, and a button that has no answer. */
const [PASSWORD, PUSH_BUTTON] = [1 << 13, 1 << 16];

function answerOf({ name, type, part: { dict } }: NamedField) {
  const flags = asNumber(inheritedAt(dict, 'Ff')) ?? 0;
  if (type === 'Sig' || (type === 'Tx' && flags & PASSWORD) || (type === 'Btn' && flags & PUSH_BUTTON)) return [];
  const value = inheritedAt(dict, 'V');
  const texts = (asList(value) ?? [value]).map(written).filter(text => text && text !== 'Off');
  return texts.length ? joined(' : ', name, texts.join(', ')) : [];
}

const written = (value: PDFObject | undefined) => asText(value) ?? asName(value);

const TEXTS = {
  title: 'Title',
  author: 'Author',
  subject: 'Subject',
  keywords: 'Keywords',
  creator: 'Creator',
  producer: 'Producer',
} as const;
const NOT_CUSTOM = new Set<string>([...Object.values(TEXTS), 'CreationDate', 'ModDate', 'Trapped']);

export function documentProps(doc: PDFDocument): StoredProps {
  const info = infoOf(doc);
  const text = (key: string) => textAt(info, key)?.trim() || undefined;
  const day = (key: string) => dateAsWritten(textAt(info, key))?.toISOString();
  return compact<StoredProps>({
    title: text(TEXTS.title),
    author: text(TEXTS.author),
    subject: text(TEXTS.subject),
    keywords: text(TEXTS.keywords),
    creator: text(TEXTS.creator),
    producer: text(TEXTS.producer),
    created: day('CreationDate'),
    modified: day('ModDate'),
    custom: customProps(info),
  });
}

function customProps(info: PDFDict | undefined) {
  const entries = entriesOf(info).flatMap(([key, value]) => {
    const text = asText(value) ?? asNumber(value)?.toString();
    return text === undefined || NOT_CUSTOM.has(key) ? [] : [[decodeNameText(key), text] as const];
  });
  return entries.length ? Object.fromEntries(entries) : undefined;
}
