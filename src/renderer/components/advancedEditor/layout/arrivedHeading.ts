import type { AddedText } from '../../../../core/addedObjects/addedObject';
import { plain } from '../../../../core/advancedEditor/layout/contentsNumbers';
import type { Pages } from '../../../../core/document/pageList';

/** Where a heading is now that has left the page with the index `from`. */
export function arrivedHeading(pages: Pages, from: number, text: string) {
  for (const [index, page] of pages.entries()) {
    const isIt = (object: Pages[number]['objects'][number]): object is AddedText =>
      object.kind === 'text' && plain(object.text) === text;
    const object = index > from ? page.objects.find(isIt) : undefined;
    if (object) return { index, page, object };
  }
  return undefined;
}
