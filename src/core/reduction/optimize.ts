import { fontListMatcher } from '../cleaning/fontLists';
import { collectGarbage } from '../pdf/cleanup';
import type { PDFDocument } from '../pdf/pdflib';
import { compressStreams } from './compressStreams';
import { mergeEqual } from './mergeEqual';
import type { OptimizeCounts, OptimizeOptions } from './reduction';
import { stripImages } from './stripImages';

/** Makes an opened document lighter, without touching the resolution of its pictures. What few ask for is loaded then. */
export async function optimize(doc: PDFDocument, options: OptimizeOptions): Promise<OptimizeCounts> {
  const { clean, images, embed, bilevel } = options;
  const cleaned = clean ? (await import('../cleaning/cleanPdf')).cleanPdf(doc, clean) : null;
  const stripped = images ? stripImages(doc, images) : 0;
  const embeddedFonts = embed ? await embedFonts(doc, embed, clean?.neverEmbed) : 0;

  const garbage = collectGarbage(doc);
  const mergedObjects = mergeEqual(doc);
  const recompressed = bilevel
    ? await (await import('./blackWhite/recompressBilevel')).recompressBilevel(doc, bilevel)
    : 0;
  const compressedStreams = await compressStreams(doc);
  return {
    cleaned,
    stripped,
    embeddedFonts,
    bilevel: recompressed,
    removedObjects: garbage + mergedObjects,
    mergedObjects,
    compressedStreams,
  };
}

async function embedFonts(doc: PDFDocument, embed: 'all' | { list: string }, neverEmbed = '') {
  const isWanted = embed === 'all' ? () => true : fontListMatcher(embed.list);
  if (!isWanted) return 0;
  const isRefused = fontListMatcher(neverEmbed);
  const { embedMissingFonts } = await import('../systemFonts/embedMissingFonts');
  return (await embedMissingFonts(doc, name => isWanted(name) && !isRefused?.(name))).embedded.length;
}
