import type { BinaryId } from '../document/binaries';
import type { PageRef } from '../document/pageRef';
import { editsContent } from '../pageObjects/contentEdits';
import type { AddedObject } from './addedObject';

/**
 * What the editor has once added to a page, as it was read. The objects stand for it: they are drawn in its place, and
 * the build replaces it once one of them was changed.
 */
export interface TakenLayer {
  objects: readonly AddedObject[];
  /** The pictures of the layer, each with the `objectId` under which the file has it. */
  pictures: readonly (readonly [BinaryId, string])[];
  /** Headers and watermarks stood there too: what the file says of them, or an empty text. See `DecorationsLook`. */
  drawn?: string;
}

/** Whether a build leaves it in the file as it is, with fonts that may be missing here. */
export function keepsLayer({ objects, takenLayer, ...page }: PageRef): boolean {
  const isUnchanged =
    objects.length === takenLayer?.objects.length &&
    objects.every((object, index) => object === takenLayer.objects[index]);
  return isUnchanged && !editsContent(page) && page.redactions.length === 0;
}

/** The pictures that a build needs beside the files of these pages. One that has come from another page may lack it. */
export const picturesBeside = (pages: readonly PageRef[]) =>
  pages.flatMap(({ objects, takenLayer }) => {
    const inFile = new Set(takenLayer?.pictures.map(([id]) => id));
    return objects.flatMap(object => (object.kind === 'image' && !inFile.has(object.binary) ? object.binary : []));
  });

/** What is written of added texts, in each of their styles. */
export const writtenTexts = (pages: readonly Pick<PageRef, 'objects'>[]) =>
  pages
    .flatMap(page => page.objects)
    .flatMap(object => {
      if (object.kind !== 'text') return [];
      const { text, style, spans = [] } = object;
      return [{}, ...spans.map(span => span.style)].map(part => ({ text, font: { ...style, ...part } }));
    });
