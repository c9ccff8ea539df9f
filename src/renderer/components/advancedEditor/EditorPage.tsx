/*
 * Stacks the layers of one page in the editor, from what was added earlier up to the editor's own
 * marks. The page's text blocks are read here and noted in the shared state, by source and page
 * index. While a box of this page is held, its objects are taken out of the still layers and left
 * to `BoxLayer`.
 */
import { useEffect, useMemo } from 'react';
import { isPartOf } from '../../../core/advancedEditor/layout/laidOut';
import type { LayerProps } from '../../layers';
import { heldBox } from '../../state/advancedEditor/boxInHand';
import { noteParagraphs } from '../../state/advancedEditor/readParagraphs';
import { useAppWindow, useSlice } from '../../window/hooks';
import { StillLayers } from '../kit/pageLayers/PageLayers';
import { usePageFrame } from '../kit/pageLayers/pageFrame';
import { useBlocks } from '../textEditing/useBlocks';
import { ChangeBars } from './changes/ChangeBars';
import { LeavingMarks } from './layout/LeavingMarks';
import { BoxLayer } from './objects/BoxLayer';
import { PageGrid } from './PageGrid';
import { AddedPageLabel } from './pages/AddedPageLabel';
import { ParagraphLayer } from './paragraphs/ParagraphLayer';

/** What lies over the picture of a page: what was added to it before, its paragraphs, and what the editor adds. */
export function EditorPage(layer: LayerProps) {
  const app = useAppWindow();
  const frame = usePageFrame(layer);
  const { page } = layer;
  const { sourceId, pageIndex } = page;
  const blocks = useBlocks(layer);
  // Hangs on the source and index rather than on `page`, so an edit that replaces the page object
  // alone doesn't note the same blocks again. Nothing is noted until there are blocks.
  useEffect(() => {
    if (blocks) noteParagraphs(app, { sourceId, pageIndex }, blocks);
  }, [app, sourceId, pageIndex, blocks]);
  // Null on the pages that don't have the box, so that picking one up leaves their value
  // unchanged.
  const held = useSlice(heldBox, box => (box?.page === page.id ? box.id : null));
  // Without this filter the held box would be drawn twice, here and in `BoxLayer`. With nothing
  // held, the same page object is passed on.
  const still = useMemo(
    () => (held ? { ...page, objects: page.objects.filter(object => !isPartOf({ id: held }, object)) } : page),
    [page, held],
  );
  // Has to stay below the hooks, which React needs in the same order at each render, with or
  // without a frame.
  if (!frame) return null;
  return (
    <>
      <StillLayers {...layer} page={still} />
      <ParagraphLayer frame={frame} />
      <LeavingMarks frame={frame} />
      <BoxLayer frame={frame} />
      <PageGrid frame={frame} />
      <ChangeBars frame={frame} />
      <AddedPageLabel pageId={page.id} />
    </>
  );
}
