import { parseJson } from '../../../shared/json';
import { annotations } from '../../pdf/annotations';
import { dictsIn, forEachDirect, reachableRefs, refsFrom } from '../../pdf/cleanup';
import { asDict, asText, dictAt, entriesOf, entryAt, infoOf, nameAt, objectAt, oneOrManyAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject } from '../../pdf/pdflib';
import { longText } from '../../pdf/streams/streamBytes';
import { decodeNameText } from '../../pdf/textString';
import { textsOfLooks } from '../../text/annotationLooks';
import { layerParts } from '../ownLayer';
import { LONG_TEXTS, TECHNICAL_TYPES } from '../saidEntries';
import type { TraceKind } from './trace';

interface FoundText {
  text: string;
  kind: TraceKind;
  /** The index of the page on which it lies. */
  page?: number;
}

/** All texts of a document beside its information and what its pages draw themselves, each with what it belongs to. */
export function* textsInObjects(doc: PDFDocument): Generator<FoundText> {
  const { catalog, context } = doc;
  const seen = new Set<PDFObject | undefined>([infoOf(doc), context.lookup(context.trailerInfo.Encrypt)]);
  function textsOf(object: PDFObject | undefined, kind: TraceKind, page?: number): FoundText[] {
    if (!object || seen.has(object)) return [];
    seen.add(object);
    return textsIn(object).map(text => ({ text, kind, ...(page !== undefined && { page }) }));
  }

  for (const [index, page] of doc.getPages().entries()) {
    for (const part of layerParts(page)) yield* textsOf(part, 'page', index);
    for (const { dict } of annotations(page)) yield* textsOf(dict, kindOf(dict), index);
    for (const { dict, text } of textsOfLooks(page)) yield { text, kind: kindOf(dict), page: index };
  }
  for (const text of namesIn(dictAt(catalog, 'Dests'))) yield { text, kind: 'destination' };
  const names = dictAt(catalog, 'Names');
  const parts: [TraceKind, PDFObject | undefined][] = [
    ['bookmark', entryAt(catalog, 'Outlines')],
    ['field', entryAt(catalog, 'AcroForm')],
    ['attachment', entryAt(names, 'EmbeddedFiles')],
    ['destination', entryAt(names, 'Dests')],
    ['destination', entryAt(catalog, 'Dests')],
    ['pageLabel', entryAt(catalog, 'PageLabels')],
    ['layer', entryAt(catalog, 'OCProperties')],
    ['tag', entryAt(catalog, 'StructTreeRoot')],
    ['script', entryAt(names, 'JavaScript')],
    ['script', entryAt(catalog, 'OpenAction')],
    ['script', entryAt(catalog, 'AA')],
  ];
  for (const [kind, part] of parts) {
    if (!part) continue;
    yield* textsOf(context.lookup(part), kind);
    const isElsewhere = (object: PDFObject) => isPage(object) || (kind !== 'tag' && isElement(object));
    for (const ref of refsFrom(context, [part], isElsewhere)) {
      const object = context.lookup(ref);
      if (object && !isElsewhere(object)) yield* textsOf(object, kind);
    }
  }
  for (const ref of reachableRefs(doc)) yield* textsOf(context.lookup(ref), 'other');
}

function kindOf(annotation: PDFDict): TraceKind {
  const subtype = nameAt(annotation, 'Subtype');
  return subtype === 'Widget' ? 'field' : subtype === 'Link' ? 'link' : 'comment';
}

const isPage = (object: PDFObject) => ['Page', 'Pages', 'Catalog'].includes(nameAt(asDict(object), 'Type') ?? '');

/** Of the structure tree, to which bookmarks can lead. */
const isElement = (object: PDFObject) => nameAt(asDict(object), 'Type') === 'StructElem';

/** What the program has noted to change something again: the texts in it. Its numbers are places and colours. */
function textsNoted(noted: unknown): string[] {
  if (typeof noted === 'string') return [noted];
  if (typeof noted !== 'object' || !noted) return [];
  return Object.entries(noted).flatMap(([key, value]) => (key === 'id' ? [] : textsNoted(value)));
}

/** All that stands in entries of the program's own. */
const ownValues = (dict: PDFDict) =>
  entriesOf(dict).flatMap(([key]) => (key.startsWith('OPdf') ? oneOrManyAt(dict, key) : []));

function textsIn(object: PDFObject): string[] {
  const isTechnical = (dict: PDFObject) => TECHNICAL_TYPES.includes(nameAt(asDict(dict), 'Type') ?? '');
  // A catalogue may hold one of them itself, beside all that it says.
  const all = dictsIn([object]);
  const technical = new Set<PDFObject>(dictsIn(all.filter(isTechnical)));
  const dicts = all.filter(dict => !technical.has(dict));
  const texts: string[] = [];
  const add = (text: string | undefined) => text && texts.push(text);
  add(asText(object));
  const own = new Set(dicts.flatMap(ownValues));
  forEachDirect(object, (value, container) => {
    if (technical.has(container)) return;
    const text = asText(value);
    const noted = own.has(value) ? parseJson(text) : undefined;
    if (typeof noted === 'object') texts.push(...textsNoted(noted));
    else add(text);
  });
  for (const dict of dicts) {
    for (const key of LONG_TEXTS) if (entryAt(dict, key) !== objectAt(dict, key)) add(longText(objectAt(dict, key)));
    // The choice of radio buttons, and what there is to choose.
    add(decodeNameText(nameAt(dict, 'V') ?? ''));
    texts.push(...namesIn(dictAt(dictAt(dict, 'AP'), 'N')));
    // The styles of its author. Some programs also list usual tags, each as itself.
    const roles = dictAt(dict, 'RoleMap');
    texts.push(...namesIn(roles).filter(name => nameAt(roles, name) !== name));
  }
  return texts;
}

const namesIn = (dict: PDFDict | undefined) => entriesOf(dict).map(([name]) => decodeNameText(name));
