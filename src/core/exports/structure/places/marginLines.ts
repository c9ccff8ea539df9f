import type { DocxPage } from '../../pages/exportPage';
import { isPale } from '../../pages/windowsLook';
import { extentOf } from '../decorateLines';
import type { ColumnEdges, ExportStructure, MarginLine, TextPlace } from '../exportStructure';
import type { FoundMargin, SplitPages } from '../margins';
import { bottomOfLine, topOfLine } from './lineRoom';
import { placeText } from './textPlace';

/** Of a header or footer from the edge of the paper, where a document has none. */
const DISTANCE = 36;

type Margins = Pick<
  ExportStructure,
  'header' | 'footer' | 'headerPictures' | 'headerTop' | 'footerBottom' | 'hasTitlePage'
>;

/** What pages repeat, with its place beside their text: `edgesOf` tells where that stands. */
export function placeMargins(
  { header, footer, pictures, hasTitlePage }: SplitPages,
  edgesOf: (page: DocxPage) => ColumnEdges,
): Margins {
  const placed = (found: readonly FoundMargin[]) =>
    found.map((each, at) => {
      const above = found.slice(0, at).findLast(({ on }) => !on || !each.on || on[1] >= each.on[0]);
      return marginLine(each, above, edgesOf(each.page));
    });
  const [top, bottom] = [header[0], footer.at(-1)];
  return {
    header: placed(header),
    footer: placed(footer),
    headerPictures: pictures.map(({ image, page }) => ({ image, pageHeight: page.height })),
    headerTop: top ? Math.max(0, top.page.height - topOfLine(top.line)) : DISTANCE,
    footerBottom: bottom ? Math.max(0, bottomOfLine(bottom.line)) : DISTANCE,
    hasTitlePage,
  };
}

function marginLine({ parts, line, on }: FoundMargin, above: FoundMargin | undefined, edges: ColumnEdges): MarginLine {
  const { size, color, font, bold, italic, spacing } = line;
  const [x1, x2] = extentOf(line);
  const hasTabs = parts.some(part => typeof part === 'string' && part.includes('\t'));
  // In another font, initials in the corner would else take a second line, and push the text off the page.
  const isBeyond = x2 > edges.right && x1 > (edges.left + edges.right) / 2;
  const place: TextPlace = isBeyond
    ? { align: 'right', indentRight: edges.right - x2 }
    : placeText([{ x1, x2, word: 0 }], edges);
  const room = above ? bottomOfLine(above.line) - topOfLine(line) : 0;
  return {
    parts,
    size,
    ...(!hasTabs && place),
    ...(font && { font }),
    ...(bold && { bold }),
    ...(italic && { italic }),
    ...(spacing && { spacing }),
    ...(color && !isPale(color) && { color }),
    ...(room > 0.5 && { space: room }),
    ...(on && { on }),
  };
}
