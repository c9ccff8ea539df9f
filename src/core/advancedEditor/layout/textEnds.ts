// How far down the text of a page may reach.
import type { TextBlock } from '../../text/lines/textBlocks';
import { sharesColumn } from './columns';
import type { Margins } from './continuation';
import { ABOVE_NOTE, textMargins } from './feet';
import type { FlowInputs } from './pageFlow';
import { type Extents, extentsAt } from './pushes';
import { type Standing, sameAngle, standing } from './standing';

export interface TextEnds {
  /** What stands at the foot. */
  footTexts: readonly Standing[];
  /** What has come there or grown has raised the end of the text. */
  isRaised: boolean;
  margins: Margins;
  /** Where the text of the page ends, as heights are counted: upwards. */
  limit: number;
  /** Where something in its own column ends. */
  limitOf(item: Extents): number;
  /** How far what stands at the foot goes down: up, where a note has grown. By the keys of its paragraphs. */
  risen: ReadonlyMap<string, number>;
}

/** What has grown at the foot of a page reaches higher, and so does all that stands above it there. */
export function risenFeet(feet: readonly Standing[], former: readonly Standing[]) {
  const before = new Map(former.map(({ key, grown }) => [key, grown]));
  const more = feet.map(({ key, base, grown }) => ({ base, grown: grown - (before.get(key) ?? 0) }));
  return new Map(
    feet.map(({ key, base }) => [
      key,
      -more.reduce((sum, other) => (other.base < base + 1 ? sum + other.grown : sum), 0),
    ]),
  );
}

/** `flowing` is the text between head and foot. */
export function textEnds(inputs: FlowInputs, fixed: ReadonlySet<string>, flowing: readonly TextBlock[]): TextEnds {
  const { now, before, feet, geom, beside = [], arrived, notes } = inputs;
  // A page that was added has no text of its own.
  const blocks = arrived && flowing.length === arrived.blocks.length ? [...inputs.blocks, ...flowing] : inputs.blocks;
  const { rotation } = geom;
  const arrivedNotes = notes?.blocks.filter(({ key }) => !blocks.some(block => block.key === key)) ?? [];
  const footBlocks = [
    ...blocks.filter(({ key, angle }) => feet.has(key) && sameAngle(angle, rotation)),
    ...arrivedNotes,
  ];
  const footTexts = standing(footBlocks, now);
  const risen = risenFeet(footTexts, standing(footBlocks, before));
  const grown = -Math.min(0, ...risen.values());
  const printed = textMargins(blocks, geom, fixed, beside, inputs.drawings);
  const margins = { ...printed, bottom: notes?.textEnd ?? printed.bottom + grown };
  const view = extentsAt(geom.view, rotation);
  const limit = view.perp[0] + margins.bottom;
  const isRaised = grown > 0 || !!notes?.isRaised;
  if (notes) {
    for (const { key } of notes.blocks) risen.set(key, (risen.get(key) ?? 0) + notes.down);
    return { footTexts, isRaised, margins, limit, limitOf: () => limit, risen };
  }
  const footPlaces = footTexts.map(({ key, along, perp }) => ({
    along,
    perp,
    rise: -Math.min(0, risen.get(key) ?? 0),
  }));
  const texts = flowing.map(({ bbox }) => extentsAt(bbox, rotation));
  /** Notes may stand under one column only, beside the text of the next one. */
  const limitOf = (item: Extents) => {
    const own = footPlaces.filter(foot => sharesColumn(foot, item));
    const end = view.perp[0] + printed.bottom;
    if (!own.length) return end;
    const lowest = Math.min(...texts.filter(text => sharesColumn(text, item)).map(({ perp }) => perp[0]));
    const above = Math.max(...own.map(({ perp }) => perp[1])) + ABOVE_NOTE;
    return Math.max(end, Math.min(lowest, above)) + Math.max(...own.map(({ rise }) => rise));
  };
  return { footTexts, isRaised, margins, limit, limitOf, risen };
}
