import { settleLosses } from '../../../cleaning/settleLosses';
import { isOnScreen, placedLook } from '../../../content/annotationDrawings';
import { pageContentStreams } from '../../../content/pageContent';
import { isolateResources, pruneResources } from '../../../content/resources';
import { makeAllContent } from '../../../decorations/makeAllContent';
import { noLosses } from '../../../document/losses';
import { layerProperties, layersOfFiles } from '../../../document/readLayers';
import { kindByCount } from '../../../grayscale/spaces';
import { loseLayers } from '../../../layers/loseLayers';
import { annotations } from '../../../pdf/annotations';
import { allDicts, reachableRefs } from '../../../pdf/cleanup';
import {
  asDict,
  asName,
  asStream,
  deleteEntries,
  dictAt,
  entryAt,
  inheritedAt,
  nameAt,
  numberAt,
  numbersAt,
  objectAt,
  oneOrManyAt,
  setEntries,
  setEntry,
  streamAt,
} from '../../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage, PDFStream } from '../../../pdf/pdflib';
import { contentStream } from '../../../pdf/streams/deflate';
import { readableBytes } from '../../../pdf/streams/streamBytes';
import { settleUsage } from '../../rules/layerRules';
import type { PictureTools } from '../pictureTools';
import { opaqueImage } from './opaqueImage';
import { makePageOpaque } from './opaquePage';
import { rememberLooks } from './rememberLooks';
import { toneOf, WHITE } from './tone';
import { createVeilSearch } from './veilSearch';

export interface OpaqueReport {
  /** So many things let something shine through. */
  transparencies: number;
  /** What they showed is ordinary content now, and what they hid has gone. */
  layers: number;
  /** In JPEG 2000, which the same standards don't know. */
  jpxImages: number;
  /** From 1: the pages on which something transparent is hidden now, or looks another way. */
  changedPages: number[];
}

/** Standards as old as PDF 1.4 know neither layers nor anything that shines through. */
export async function restrictToPdfA1(doc: PDFDocument, tools: PictureTools): Promise<OpaqueReport> {
  const { context } = doc;
  const layers = layersOfFiles(doc);
  const configuration = dictAt(layerProperties(doc), 'D');
  if (configuration) settleUsage(configuration, layers);
  const losses = noLosses();
  await loseLayers(doc, layers, losses);
  settleLosses(doc, losses);
  // The editor would draw it anew as it was.
  makeAllContent(doc);
  // Many writers give all pages the same resources: what one lets shine through would concern each of them.
  const pages = doc.getPages();
  for (const page of pages) isolateResources(page);
  pruneResources(pages);
  const changedPages = await rememberLooks(doc, tools);

  const soft = new Set<PDFDict>();
  let transparencies = 0;
  let jpxImages = 0;
  for (const ref of reachableRefs(doc)) {
    const image = asStream(context.lookup(ref));
    if (!image || nameAt(image.dict, 'Subtype') !== 'Image') continue;
    if (oneOrManyAt(image.dict, 'Filter').map(asName).includes('JPXDecode')) jpxImages++;
    if (!streamAt(image.dict, 'SMask')) continue;
    transparencies++;
    const opaque = await opaqueImage(image, tools).catch(() => undefined);
    if (opaque) context.assign(ref, opaque.image);
    const now = asStream(context.lookup(ref)) as PDFStream;
    if (!opaque || opaque.isSoft) soft.add(now.dict);
  }

  const isSoft = (image: PDFDict) => soft.has(image);
  const hasVeil = createVeilSearch(isSoft, ['XObject']);
  for (const page of pages) {
    const looks = await takeVeiledLooks(page, hasVeil);
    if (looks.length === 0 && !hasVeil(asDict(inheritedAt(page.node, 'Resources')))) continue;
    // What can't be read is not written anew. It loses its markers, which would hide its words.
    const isReadable = pageContentStreams(page).every(stream => readableBytes(stream));
    if (isReadable) await makePageOpaque(page, looks, isSoft);
  }
  transparencies += forbidVeils(doc);
  return { transparencies, layers: layers.length, jpxImages, changedPages: await changedPages() };
}

/** What comments show through themselves becomes a part of the page. They stay comments, and cover nothing. */
async function takeVeiledLooks(page: PDFPage, hasVeil: (resources: PDFDict | undefined) => boolean) {
  const looks = [];
  for (const { dict } of annotations(page)) {
    const look = isOnScreen(dict) ? placedLook(page, dict) : undefined;
    const form = look && asStream(dict.context.lookup(look.form));
    if (!look || !form || !(look.multiplies || hasVeil(dictAt(form.dict, 'Resources')))) continue;
    looks.push(look);
    const empty = await contentStream(dict.context, ['q Q']);
    // Without a graphics state, some readers draw a marker anew, over the page.
    const Resources = { ExtGState: { Opaque: { Type: 'ExtGState', ca: 1, CA: 1 } } };
    setEntries(empty.dict, { Type: 'XObject', Subtype: 'Form', BBox: objectAt(form.dict, 'BBox'), Resources });
    setEntries(dict, { AP: { N: dict.context.register(empty) }, AS: undefined });
    makeColorsPale(dict);
  }
  return looks;
}

/** Some readers draw markers anew, and have only these colours to go by. */
function makeColorsPale(comment: PDFDict) {
  const opacity = numberAt(comment, 'CA') ?? 1;
  for (const key of ['C', 'IC']) {
    const color = numbersAt(comment, key) as number[] | undefined;
    if (!color?.length || opacity >= 1) continue;
    const tone = toneOf(kindByCount(color.length), opacity, false, WHITE);
    setEntry(comment, key, color.map(tone));
  }
}

/** Nothing needs them any more. Says how many there were. */
function forbidVeils(doc: PDFDocument): number {
  let count = 0;
  for (const dict of allDicts(doc)) {
    for (const key of ['CA', 'ca']) {
      if ((numberAt(dict, key) ?? 1) >= 1) continue;
      setEntry(dict, key, 1);
      count++;
    }
    const isImage = nameAt(dict, 'Subtype') === 'Image';
    const mask = objectAt(dict, 'SMask');
    if (isImage) deleteEntries(dict, 'SMask', 'SMaskInData');
    else if (mask && asName(mask) !== 'None') {
      setEntry(dict, 'SMask', 'None');
      count++;
    }
    const mode = asName(oneOrManyAt(dict, 'BM')[0]);
    if (mode && mode !== 'Normal' && mode !== 'Compatible') {
      setEntry(dict, 'BM', 'Normal');
      count++;
    }
    if (nameAt(dictAt(dict, 'Group'), 'S') === 'Transparency') {
      deleteEntries(dict, 'Group');
      count++;
    }
    if (entryAt(dict, 'OC')) deleteEntries(dict, 'OC');
  }
  deleteEntries(doc.catalog, 'OCProperties');
  return count;
}
