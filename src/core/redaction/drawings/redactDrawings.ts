import { isName } from '../../content/operands';
import { addResource, isolateResources, ownResources } from '../../content/resources';
import { formatName } from '../../content/writeContent';
import { IDENTITY, intersect, normalizeRect, type Rect } from '../../document/geometry';
import { asDict, deleteEntries, dictAt, ensureDict, inheritedAt } from '../../pdf/objects';
import type { PDFDict, PDFPage, PDFRef, PDFStream } from '../../pdf/pdflib';
import type { ContentText, PageText } from '../../text/pageText';
import { type Replacements, replaceOperation } from '../../text/rewriteContent';
import type { Pictures } from '../pictures';
import { blackOut } from './blackOut';
import { DrawingRemoval, type ImageUnderZone, type Place } from './removeDrawings';

export interface DrawingsToRedact {
  page: PDFPage;
  text: PageText;
  zones: readonly Rect[];
  /** Those of the removed letters are in it already. */
  replacements: Replacements;
  /** Without them, only images that we can unpack ourselves lose a part. */
  pictures?: Pictures | undefined;
  /** For the journal: why the answer is false. */
  onRefusal?(reason: unknown): void;
}

/**
 * Notes all drawings and images under the zones as gone, or as drawn without what lies there. False when that can't be
 * done safely: the page's content must then become its picture.
 */
export async function redactDrawings(wanted: DrawingsToRedact): Promise<boolean> {
  const { page, text, replacements, pictures, onRefusal } = wanted;
  const zones = wanted.zones.map(zone => normalizeRect(...zone)).filter(zone => intersect(zone, zone));
  if (zones.length === 0) return true;
  try {
    const removal = new DrawingRemoval(text.streams, zones, replacements);
    const resources = asDict(inheritedAt(page.node, 'Resources'));
    removal.walk({ text: text.streams.get('') as ContentText, resources, state: { ctm: IDENTITY, lineWidth: 1 } });
    const resourcesOf = createOwnResources(page);
    for (const { content, op, image, shapes } of removal.images) {
      const name = addResource(resourcesOf(content), 'XObject', await blackImage({ image, shapes }, pictures));
      replaceOperation(replacements, content, op, `${formatName(name)} Do`);
    }
    for (const place of removal.unusedPaints) {
      replaceOperation(replacements, place.content, place.op, withoutPaint(place, resourcesOf(place.content)));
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

async function blackImage({ image, shapes }: Pick<ImageUnderZone, 'image' | 'shapes'>, pictures?: Pictures) {
  const known = blackImages.get(image) ?? new Map<string, PDFRef>();
  blackImages.set(image, known);
  const key = shapes
    .flat(2)
    .map(value => value.toFixed(6))
    .join();
  const ref = known.get(key) ?? image.dict.context.register(await blackOut(image, shapes, pictures));
  known.set(key, ref);
  return ref;
}

/** Its name in the content would keep a pattern in the file, and a mask too, which may come with other settings. */
function withoutPaint({ content, op }: Place, resources: PDFDict) {
  const name = content.ops[op]?.op === 'gs' && content.ops[op].args.at(-1);
  const parameters =
    isName(name || undefined) && dictAt(dictAt(resources, 'ExtGState'), (name as { v: string }).v)?.clone();
  if (!parameters) return '';
  deleteEntries(parameters, 'SMask');
  return `${formatName(addResource(resources, 'ExtGState', parameters))} gs`;
}
