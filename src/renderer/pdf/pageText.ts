// The text of a page as the rendering engine reads it.
import type { Rect } from '../../core/document/geometry';
import { isGarbled } from '../../core/ocr/isGarbled';
import { fragmentBox, type TextFragment, textInZones } from '../../core/text/textFragments';
import { type EngineDocument, type EnginePage, enginePage, oncePerPage } from './engine';

/**
 * Items without `str` mark content and hold no text. `fragments` keeps those of mere white space,
 * which `textUnder` passes on so that spaces between words aren't lost; `visible` is without them.
 */
export async function readFragments(page: EnginePage) {
  const { items, styles } = await page.getTextContent();
  const fragments = items.filter(item => 'str' in item && item.str) as unknown as TextFragment[];
  return { fragments, visible: fragments.filter(({ str }) => str.trim()), styles };
}

/** In page space, one for each upright fragment. */
export const textBoxes = oncePerPage(async page =>
  (await readFragments(page)).visible.map(fragmentBox).filter(box => box !== null),
);

/** How many characters can be read on a page. */
export const pageTextLength = oncePerPage(async page =>
  (await readFragments(page)).visible.reduce((sum, { str }) => (isGarbled(str) ? sum : sum + str.trim().length), 0),
);

/**
 * The text within `quads`. Its layers of work are split: the fragments come from the engine, while
 * the callback measures single characters in the font family that the engine names, or in
 * sans-serif when it names none.
 */
export async function textUnder(pdf: EngineDocument, pageIndex: number, quads: readonly Rect[]): Promise<string> {
  const { fragments, styles } = await readFragments(await enginePage(pdf, pageIndex));
  const context = document.createElement('canvas').getContext('2d');
  return textInZones(fragments, quads, (character, { fontName }) => {
    // Without a canvas context, all characters count as equally wide.
    if (!context) return 1;
    context.font = `100px ${styles[fontName]?.fontFamily ?? 'sans-serif'}`;
    return context.measureText(character).width;
  });
}
