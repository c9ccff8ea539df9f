/*
 * Collects in a single walk what the pages draw, with one listener for each subject.
 */
import { createColorUses } from './colorUses';
import { createFontUses } from './fontUses';
import { createGraphicsUses } from './graphicsUses';
import type { Inspection } from './inspection';
import { createMarkUses } from './markUses';
import { createVeilUses } from './veilUses';
import { walkDrawings } from './walkDrawings';

/** What the pages draw, as the rules ask about it: `seen.once(drawingsOf)`. */
export function drawingsOf({ doc, onPage }: Inspection) {
  const uses = {
    fonts: createFontUses(),
    colors: createColorUses(),
    graphics: createGraphicsUses(),
    marks: createMarkUses(),
    veils: createVeilUses(),
  };
  // The listeners fill up during this walk, so their results are complete only once it has ended.
  walkDrawings(doc, Object.values(uses), onPage);
  return uses;
}
