// What the pages of the document show around their text, as their files have it.
import { feetOf } from '../../../../core/advancedEditor/layout/feet';
import { type PageFrame, pageFrame } from '../../../../core/advancedEditor/layout/pageFrame';
import type { FramedPage } from '../../../../core/advancedEditor/layout/pageJoint';
import { wholeTables } from '../../../../core/advancedEditor/layout/wholeTables';
import type { PageRef } from '../../../../core/document/pageRef';
import { type PageSize, totalRotation } from '../../../../core/geometry/pageSize';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { pageDrawings } from '../../../pdf/editing/pageObjects';
import { oncePerIndex } from '../../../pdf/opening/engine';
import { type DocumentSource, sizeIn } from '../../../pdf/opening/source';

export const geomOf = (size: PageSize, page: PageRef) => ({
  view: size.view,
  rotation: totalRotation(size, page.rotation),
});

const isSameSize = (a: PageSize | undefined, b: PageSize | undefined) =>
  !!a && !!b && Math.abs(a.width - b.width) < 1 && Math.abs(a.height - b.height) < 1 && a.rotate === b.rotate;

/** The pages before and after one in its file, of the same size. */
export const neighboursOf = ({ sizes }: DocumentSource, pageIndex: number) =>
  [pageIndex - 1, pageIndex + 1].filter(index => isSameSize(sizes[index], sizes[pageIndex]));

interface FilePage {
  source: DocumentSource;
  pageIndex: number;
}

/** By the file of a page that was made in the editor, which has no other one: the page whose header and footer it has. */
const models = new WeakMap<DocumentSource, FilePage>();

export function noteModel(made: DocumentSource | undefined, { source, pageIndex }: FilePage) {
  if (made) models.set(made, models.get(source) ?? { source, pageIndex });
}

function besideOf({ source, pageIndex }: FilePage): FilePage[] {
  const model = models.get(source);
  return model
    ? [model, ...besideOf(model)]
    : neighboursOf(source, pageIndex).map(index => ({ source, pageIndex: index }));
}

/** What a page of a file draws besides its text, each table as one. */
export const drawingsAndTables = oncePerIndex(async (source: DocumentSource, pageIndex: number) => {
  const [blocks, drawings] = await Promise.all([pageTextBlocks(source, pageIndex), pageDrawings(source, pageIndex)]);
  return wholeTables(drawings, blocks);
});

const read = async ({ source, pageIndex }: FilePage) => {
  const [blocks, drawings] = await Promise.all([
    pageTextBlocks(source, pageIndex),
    drawingsAndTables(source, pageIndex),
  ]);
  return { blocks, drawings };
};

export interface FramedPrint extends FramedPage {
  frame: PageFrame;
}

export async function framedPage(source: DocumentSource, page: PageRef): Promise<FramedPrint | undefined> {
  const size = sizeIn(source, page);
  if (!size) return undefined;
  const geom = geomOf(size, page);
  const { pageIndex } = page;
  const [own, ...beside] = await Promise.all([
    read({ source, pageIndex }),
    ...besideOf({ source, pageIndex }).map(read),
  ]);
  const feet = feetOf(
    own.blocks,
    geom,
    beside.map(({ blocks }) => blocks),
    own.drawings,
  );
  return { ...own, geom, feet, frame: pageFrame(own, geom, beside) };
}
