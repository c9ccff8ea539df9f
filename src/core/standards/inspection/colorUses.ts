import { isName, type Operand } from '../../content/operands';
import { asStream, dictAt, flagAt, nameAt, objectAt, pdfName } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import type { DrawingState, DrawnContent, Listener } from './listener';

const SHORT_NAMES = new Map([
  ['G', 'DeviceGray'],
  ['RGB', 'DeviceRGB'],
  ['CMYK', 'DeviceCMYK'],
  ['I', 'Indexed'],
]);

const GRAY = pdfName('DeviceGray');
const INVISIBLE = 3;

/** Something that is painted, and in which space. What that makes of the colours is asked later: see `colorsOf`. */
export interface Painted {
  readonly space: PDFObject;
  readonly place: DrawnContent;
  readonly pageNode: PDFDict | undefined;
  readonly isOverprinted: boolean;
  readonly isImage: boolean;
}

/** What is painted in which colours. */
export function createColorUses() {
  const painted: Painted[] = [];
  /** In which ways each place has already used a space. */
  const known = new Map<DrawnContent, Map<PDFObject, number>>();
  let pageNode: PDFDict | undefined;
  let lastState: DrawingState | undefined;

  function note(space: PDFObject | undefined, place: DrawnContent, { isOverprinted = false, isImage = false } = {}) {
    if (!space) return;
    const spaces = known.get(place) ?? new Map<PDFObject, number>();
    known.set(place, spaces);
    const ways = spaces.get(space) ?? 0;
    const way = 1 << ((isOverprinted ? 1 : 0) + (isImage ? 2 : 0));
    if (ways & way) return;
    spaces.set(space, ways | way);
    painted.push({ space, place, pageNode, isOverprinted, isImage });
  }

  function noteInline(operand: Operand | undefined, place: DrawnContent) {
    if (Array.isArray(operand)) return noteInline(operand[1], place);
    if (!isName(operand)) return;
    const name = SHORT_NAMES.get(operand.v) ?? operand.v;
    note(objectAt(dictAt(place.resources, 'ColorSpace'), name) ?? pdfName(name), place, { isImage: true });
  }

  return {
    painted,
    content(place) {
      if (nameAt(place.holder, 'Type') === 'Page') pageNode = place.holder;
    },
    paint({ space }, isStroke, { overprint, hasFixedColor }, place) {
      // The colour was chosen around the stencil, and is told there.
      if (hasFixedColor) return;
      const isOverprinted = overprint.mode === 1 && (isStroke ? overprint.stroke : overprint.fill);
      note(space, place, { isOverprinted });
    },
    text(_codes, state, place) {
      if (state === lastState || state.hasFixedColor || state.textMode === INVISIBLE) return;
      lastState = state;
      // Both colours of a text count, also the one that this way of writing doesn't show. Grey is what none was chosen
      // for.
      for (const { space } of [state.fill, state.stroke]) if (space !== GRAY) note(space, place);
    },
    image({ dict }, _state, place) {
      if (!flagAt(dict, 'ImageMask')) note(objectAt(dict, 'ColorSpace'), place, { isImage: true });
    },
    inlineImage(entries, _state, place) {
      if (entries.get('IM') !== true && entries.get('ImageMask') !== true) {
        noteInline(entries.get('CS') ?? entries.get('ColorSpace'), place);
      }
    },
    shading(shading, _state, place) {
      note(objectAt(asStream(shading)?.dict ?? (shading as PDFDict), 'ColorSpace'), place);
    },
  } satisfies Listener & { painted: typeof painted };
}
