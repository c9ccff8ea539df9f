// Form actions as dictionaries (ISO 32000-1, 12.6.4 and 12.7.5).
import { asciiUrl } from '../../document/addresses';
import {
  asDict,
  asName,
  asText,
  dictAt,
  dictsAt,
  flagAt,
  type LiteralDict,
  numberAt,
  objectAt,
  oneOrManyAt,
} from '../../pdf/objects';
import type { PDFContext, PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import { hexText, textString } from '../../pdf/textString';
import { fullName } from '../file/fieldTree';
import { type FormAction, NAMED_LABELS, type SubmitFormat } from './formAction';

/** In the order in which they count when several are set. */
const SUBMIT_FLAGS = { pdf: 256, xfdf: 32, html: 4, fdf: 0 } as const;
export const EXCLUDE = 1;
const INCLUDE_NO_VALUE = 2;

/** The page of the document being written, if it is written. */
export type PageRefOf = (pageId: string) => PDFRef | undefined;

/** Nothing for the action "none", and for a jump to a page that is not written. */
export function actionDict(context: PDFContext, action: FormAction, pageRefOf?: PageRefOf): PDFDict | undefined {
  const entries = entriesFor(action, pageRefOf);
  return entries && context.obj(entries);
}

function entriesFor(action: FormAction, pageRefOf?: PageRefOf): LiteralDict | undefined {
  const Fields = 'fields' in action && action.fields.length ? action.fields.map(hexText) : undefined;
  const exclusion = Fields && 'except' in action && action.except ? EXCLUDE : 0;
  switch (action.kind) {
    case 'none':
      return undefined;
    case 'reset':
      return { S: 'ResetForm', Fields, Flags: exclusion || undefined };
    case 'submit': {
      const Flags = SUBMIT_FLAGS[action.format] | (action.includeEmpty ? INCLUDE_NO_VALUE : 0) | exclusion;
      return { S: 'SubmitForm', F: { FS: 'URL', F: textString(action.url) }, Flags, Fields };
    }
    case 'import':
      return { S: 'ImportData', F: hexText(action.file) };
    case 'showHide':
      return { S: 'Hide', T: Fields ?? [], H: action.hide };
    case 'goto': {
      const page = action.pageId && pageRefOf?.(action.pageId);
      return page ? { S: 'GoTo', D: [page, 'Fit'] } : undefined;
    }
    case 'url':
      return { S: 'URI', URI: textString(asciiUrl(action.url)) };
    case 'named':
      return { S: 'Named', N: action.name };
  }
}

const wordOf = (object: PDFObject | undefined) => asText(object) ?? asName(object) ?? '';

/** The fields under a key, whether they are given by name or as dictionaries. */
export const nameList = (dict: PDFDict, key: string): string[] =>
  oneOrManyAt(dict, key)
    .map(item => (asDict(item) ? fullName(item as PDFDict) : wordOf(item)))
    .filter(Boolean);

/** The number, from 1, of the page to which a destination leads; nothing when the document doesn't have it. */
export type PageNumberOf = (destination: PDFObject | undefined) => number | undefined;

/** What is none of our kinds reads as "none". */
export function readActionDict(dict: PDFDict, pageNumberOf?: PageNumberOf): FormAction {
  const flags = numberAt(dict, 'Flags') ?? 0;
  const fields = nameList(dict, 'Fields');
  const choice = { fields, ...(flags & EXCLUDE && fields.length ? { except: true as const } : {}) };
  const specification = dictAt(dict, 'F');
  const file = wordOf(
    specification ? (objectAt(specification, 'F') ?? objectAt(specification, 'UF')) : objectAt(dict, 'F'),
  );

  switch (wordOf(objectAt(dict, 'S'))) {
    case 'ResetForm':
      return { kind: 'reset', ...choice };
    case 'SubmitForm': {
      const format = (Object.keys(SUBMIT_FLAGS) as SubmitFormat[]).find(name => flags & SUBMIT_FLAGS[name]) ?? 'fdf';
      return { kind: 'submit', url: file, format, ...choice, includeEmpty: (flags & INCLUDE_NO_VALUE) !== 0 };
    }
    case 'ImportData':
      return { kind: 'import', file };
    case 'Hide':
      return { kind: 'showHide', fields: nameList(dict, 'T'), hide: flagAt(dict, 'H') !== false };
    case 'GoTo': {
      const pageNumber = pageNumberOf?.(objectAt(dict, 'D'));
      return pageNumber ? { kind: 'goto', pageId: null, pageNumber } : { kind: 'none' };
    }
    case 'URI':
      return { kind: 'url', url: wordOf(objectAt(dict, 'URI')) };
    case 'Named': {
      const name = wordOf(objectAt(dict, 'N')) as keyof typeof NAMED_LABELS;
      return Object.hasOwn(NAMED_LABELS, name) ? { kind: 'named', name } : { kind: 'none' };
    }
    default:
      return { kind: 'none' };
  }
}

const actionOf = (widget: PDFDict) => dictAt(widget, 'A') ?? dictAt(dictAt(widget, 'AA'), 'U');

const MAX_CHAINED = 100;

/** What a widget does when it is clicked, one after the other. What is none of our kinds is left out. */
export function readActions(widget: PDFDict, pageNumberOf?: PageNumberOf): FormAction[] {
  const found = new Set<PDFDict>();
  const add = (action: PDFDict | undefined) => {
    if (!action || found.has(action) || found.size === MAX_CHAINED) return;
    found.add(action);
    for (const next of dictsAt(action, 'Next')) add(next);
  };
  add(actionOf(widget));
  return [...found].map(action => readActionDict(action, pageNumberOf)).filter(({ kind }) => kind !== 'none');
}
