import { type ContentOp, isName, isNumber } from '../../content/operands';
import { PLAIN_PAINT } from '../../content/paints';
import { addResource, isolateResources, ownResources } from '../../content/resources';
import { formatName, formatNumber } from '../../content/writeContent';
import { intersect, invertMatrix, normalizeRect, type Rect, type Size, transformRect } from '../../geometry/geometry';
import { asDict, dictAt, ensureDict, inheritedAt, setEntries } from '../../pdf/objects';
import type { PDFDict, PDFPage, PDFRef, PDFStream } from '../../pdf/pdflib';
import { asPage } from '../../text/asPage';
import type { ContentText, PageText } from '../../text/pageText';
import { readPageText } from '../../text/readPageText';
import { copyForm, type Replacements, replaceOperation, rewriteContent } from '../../text/rewriting/rewriteContent';
import type { Pictures } from '../pictures';
import { blackOut } from './blackOut';
import { type Cuts, DrawingRemoval, type ImageUnderZone, type PaintedPicture } from './drawingRemoval';
import { zoneInImage } from './zoneInImage';

export interface DrawingsToRedact {
  page: PDFPage;
  text: PageText;
  zones: readonly Rect[];
  /** "all" when absent. */
  cuts?: Cuts;
  /** Those for the removed letters are there already. */
  replacements: Replacements;
  /** Without pictures from the rendering engine, only images that we can unpack ourselves lose a part. */
  pictures?: Pick<Pictures, 'unpack'> | undefined;
  /** Hears, for the journal, why the drawings can't be redacted. */
  onRefusal?(reason: unknown): void;
}

/**
 * Notes all drawings and images under the zones as gone, or as drawn without what lies there. False when that can't be
 * done safely: the page's content must then become its picture.
 */
export const redactDrawings = (wanted: DrawingsToRedact): Promise<boolean> => redactWithin(wanted, []);

/** `around` are the patterns and masks that it is part of: a damaged one may paint with itself. */
async function redactWithin(wanted: DrawingsToRedact, around: readonly PDFStream[]): Promise<boolean> {
  const { page, text, replacements, pictures, onRefusal } = wanted;
  const zones = wanted.zones.map(zone => normalizeRect(...zone)).filter(zone => intersect(zone, zone));
  if (zones.length === 0) return true;
  try {
    const removal = new DrawingRemoval(text.streams, zones, replacements, wanted.cuts);
    const resources = asDict(inheritedAt(page.node, 'Resources'));
    removal.walk({
      text: text.streams.get('') as ContentText,
      resources,
      around: PLAIN_PAINT,
      pictures: {},
    });
    const resourcesOf = createOwnResources(page);
    for (const found of removal.images) {
      const name = addResource(resourcesOf(found.content), 'XObject', await blackImage(found, pictures));
      replaceOperation(replacements, found.content, found.op, `${formatName(name)} Do`);
    }
    for (const picture of removal.changedPictures) {
      const { content, op, isUsed } = picture;
      const drawn = isUsed ? await redactPicture(picture, { ...wanted, zones }, around) : undefined;
      replaceOperation(replacements, content, op, setPicture(picture, drawn, resourcesOf(content)));
    }
    return true;
  } catch (reason) {
    onRefusal?.(reason);
    return false;
  }
}

/** The resources of a content, to which `rewriteContent` finds added what it is to draw anew. */
function createOwnResources(page: PDFPage) {
  const own = new Set<ContentText>();
  return (content: ContentText): PDFDict => {
    const isNew = !own.has(content);
    own.add(content);
    if (!content.stream) {
      if (isNew) isolateResources(page);
      return ensureDict(page.node, 'Resources');
    }
    if (isNew) content.resources = ownResources(content.resources ?? page.doc.context.obj({}));
    return content.resources as PDFDict;
  };
}

/** The same image lies under the same zone on each page of a letter. */
const blackImages = new WeakMap<PDFStream, Map<string, PDFRef>>();

async function blackImage({ image, ctm, zones }: ImageUnderZone, pictures?: Pick<Pictures, 'unpack'>) {
  const known = blackImages.get(image) ?? new Map<string, PDFRef>();
  blackImages.set(image, known);
  const key = JSON.stringify([ctm, zones]);
  const shapesIn = (size: Size) => zones.flatMap(zone => zoneInImage(zone, ctm, size));
  const ref = known.get(key) ?? image.dict.context.register(await blackOut(image, { shapesIn }, pictures));
  known.set(key, ref);
  return ref;
}

const MOST_AROUND = 3;

/** What a pattern or a mask draws is redacted like a page of its own. */
async function redactPicture(
  { drawn, resources, ctm }: PaintedPicture,
  { page, zones, ...others }: DrawingsToRedact,
  around: readonly PDFStream[],
) {
  if (!drawn || !ctm || (ctm[0] && ctm[1])) throw new Error('a pattern or a mask at an angle');
  if (around.includes(drawn) || around.length > MOST_AROUND) throw new Error('patterns or masks within each other');
  const inner = asPage(page, drawn, resources);
  const text = readPageText(inner);
  if (text.doubts.size || text.allRuns.length) throw new Error('a pattern or a mask with text');

  const inverse = invertMatrix(ctm);
  const replacements: Replacements = new Map();
  const innerZones = zones.map(zone => transformRect(inverse, zone));
  if (!(await redactWithin({ ...others, page: inner, text, zones: innerZones, replacements }, [...around, drawn]))) {
    throw new Error('a pattern or a mask that can’t be redacted');
  }
  const copy = copyForm(drawn, rewriteContent(inner, text, replacements));
  setEntries(copy.dict, { Resources: dictAt(inner.node, 'Resources') });
  return page.doc.context.register(copy);
}

/**
 * The operation with another pattern or mask, or with none: its name in the content would keep it in the file. Other
 * settings may come with a mask.
 */
function setPicture({ content, op }: PaintedPicture, drawn: PDFRef | undefined, resources: PDFDict): string {
  const { op: operator, args } = content.ops[op] as ContentOp;
  const name = args.at(-1);
  if (operator !== 'gs') {
    const values = args.filter(isNumber).map(formatNumber).join(' ');
    return drawn ? `${values} ${formatName(addResource(resources, 'Pattern', drawn))} ${operator}` : '';
  }
  const parameters = dictAt(dictAt(resources, 'ExtGState'), isName(name) ? name.v : '')?.clone() as PDFDict;
  const mask = dictAt(parameters, 'SMask')?.clone();
  if (mask && drawn) setEntries(mask, { G: drawn });
  setEntries(parameters, { SMask: drawn && mask });
  return `${formatName(addResource(resources, 'ExtGState', parameters))} gs`;
}
