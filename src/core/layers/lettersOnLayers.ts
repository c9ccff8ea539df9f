import { groupsAt, layerKey, layerProperties } from '../document/readLayers';
import type { PDFPage } from '../pdf/pdflib';
import type { ContentText, PlacedGlyph } from '../text/pageText';
import { salvagePageText } from '../text/readPageText';
import { findFinal } from './finalContent';
import { createVerdicts } from './settledGroups';

export interface LayerLetter {
  glyph: PlacedGlyph;
  isHidden: boolean;
}

/** All letters of a page; `isShown` tells by layer key which layers are seen now. The file stays as it is. */
export function lettersOnLayers(page: PDFPage, isShown: ReadonlyMap<string, boolean>): LayerLetter[] {
  const groups = groupsAt(layerProperties(page.doc), 'OCGs');
  const states = new Map(groups.map(group => [group, isShown.get(layerKey(group)) ?? true]));
  const verdictOf = createVerdicts(page.doc.context, states, { asks: true });
  const { streams } = salvagePageText(page);
  const hidden = new Map<string, ReadonlySet<number>>();
  const hiddenIn = ({ id, ops, resources }: ContentText) => {
    const known = hidden.get(id) ?? new Set(findFinal(ops, resources, verdictOf).inside);
    hidden.set(id, known);
    return known;
  };
  function isHiddenAt(content: ContentText, op: number): boolean {
    const { caller } = content;
    const drawing = caller && streams.get(caller.id);
    return hiddenIn(content).has(op) || (!!drawing && isHiddenAt(drawing, caller.op));
  }
  return [...streams.values()].flatMap(content =>
    Array.from(content.opText).flatMap(([op, { items }]) => {
      const isHidden = isHiddenAt(content, op);
      return items.flatMap(item => (typeof item === 'number' ? [] : { glyph: item.glyph, isHidden }));
    }),
  );
}
