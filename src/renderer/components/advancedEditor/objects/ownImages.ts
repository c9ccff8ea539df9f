import { useEffect, useState } from 'react';
import type { PageRef } from '../../../../core/document/pageRef';
import type { Rect } from '../../../../core/geometry/geometry';
import { editedBBox } from '../../../../core/pageObjects/editGeometry';
import { pageObjects } from '../../../pdf/editing/pageObjects';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { showInEditor } from '../../../state/advancedEditor/editorView';
import { paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';
import { whenFound } from '../../kit/whenFound';

/** An image of a page's own content, in page space. */
export interface OwnImage {
  pageId: string;
  key: string;
  rect: Rect;
}

async function imagesOn(app: AppWindow, page: PageRef): Promise<OwnImage[]> {
  const source = app.get(sourceLookup)(page.sourceId);
  if (!source) return [];
  const edits = new Map(page.objectEdits.map(edit => [edit.id, edit]));
  const objects = await pageObjects(source, page.pageIndex);
  return objects
    .filter(({ kind, key }) => kind !== 'form' && !edits.get(key)?.deleted)
    .map(({ key, bbox }) => ({ pageId: page.id, key, rect: editedBBox(bbox, edits.get(key)) }));
}

/**
 * The images of the pages whose text has been read. Null until they are known; then the last ones stay until new ones
 * are.
 */
export function useOwnImages(): readonly OwnImage[] | null {
  const app = useAppWindow();
  const pages = useSlice(documentState, state => state.pages);
  const read = useSlice(readParagraphs);
  const [images, setImages] = useState<readonly OwnImage[] | null>(null);
  useEffect(() => {
    const known = pages.filter(page => paragraphsOf(read, page));
    return whenFound(Promise.all(known.map(page => imagesOn(app, page))), found => setImages(found.flat()));
  }, [app, pages, read]);
  return images;
}

/** What flashes on its page for a moment, so that it is found there. */
export const flashing = defineSlice({ image: null as OwnImage | null });

const FLASH_MS = 2500;

export function goImage(app: AppWindow, image: OwnImage) {
  const { pageId, rect } = image;
  app.set(editorUi, { pageId, box: null });
  if (!showInEditor(app, pageId, rect)) return;
  app.set(flashing, { image });
  setTimeout(() => app.get(flashing).image === image && app.set(flashing, { image: null }), FLASH_MS);
}
