// Pictures of a page that go to another one: they are taken there as they look.
import type { LeavingPictures } from '../../../../core/advancedEditor/layout/leavings';
import type { PageFlow } from '../../../../core/advancedEditor/layout/pageFlow';
import type { PageRef } from '../../../../core/document/pageRef';
import { intersect } from '../../../../core/geometry/geometry';
import { editedBBox } from '../../../../core/pageObjects/editGeometry';
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { renderArea } from '../../../pdf/drawing/areaPicture';
import { pageObjects } from '../../../pdf/editing/pageObjects';
import { viewOfObjects } from '../../../pdf/editing/previews';
import { type DocumentSource, sizeIn } from '../../../pdf/opening/source';
import { binaries } from '../../../state/comments/comments';
import { storedImage } from '../../pageObjects/images/storedImage';

type Picture = LeavingPictures extends ReadonlyMap<string, infer Found> ? Found : never;

/** What has been asked for, by the edits that the page had then. */
const known = new WeakMap<PageRef['objectEdits'], Map<string, Promise<Picture | undefined>>>();

/** Those that leave a page, and the keys of those that can't, because nobody could draw them there. */
export async function leavingPictures(page: PageRef, source: DocumentSource, { drawings }: PageFlow) {
  const keys = drawings.flatMap(({ goesOn, images }) => (goesOn ? images.map(({ key }) => key) : []));
  const taken = new Map<string, Picture>();
  const held = new Set<string>();
  const objects = keys.length ? await pageObjects(source, page.pageIndex) : [];
  const pictures = known.get(page.objectEdits) ?? new Map<string, Promise<Picture | undefined>>();
  known.set(page.objectEdits, pictures);
  for (const key of keys) {
    const object = objects.find(object => object.key === key);
    const name = `${page.id} ${key}`;
    const asked = pictures.get(name) ?? (object ? pictureOf(page, source, object) : Promise.resolve(undefined));
    pictures.set(name, asked);
    const picture = await asked.catch(() => undefined);
    if (picture) taken.set(key, picture);
    else held.add(key);
  }
  return { taken, held };
}

async function pictureOf(page: PageRef, source: DocumentSource, object: PageObject): Promise<Picture | undefined> {
  const edit = page.objectEdits.find(({ id }) => id === object.key);
  const size = sizeIn(source, page);
  const rect = size && intersect(editedBBox(object.bbox, edit), size.view);
  if (!rect) return undefined;
  const stored = await storedImage(source, page, object);
  const { view, destroy } = await viewOfObjects(page, source, { keys: [object.key], areBare: false });
  const drawing = {
    withoutAnnotations: true,
    transparent: true,
    finest: stored?.pixelsPerPoint,
    isPhoto: stored?.isPhoto,
  };
  const picture = await renderArea(page, view, rect, drawing).finally(destroy);
  return picture ? { rect, format: picture.format, binary: binaries.keep(picture.bytes) } : undefined;
}
