import { isName, type Operand } from '../../content/operands';
import { asList, asName, asStream, dictAt, flagAt, nameAt, numberAt, objectAt, pdfName } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFStream } from '../../pdf/pdflib';
import { DEVICES, type Device, defaultSpace } from './deviceSpaces';
import type { DrawingState, Listener, Place } from './walkDrawings';

export interface DeviceUse {
  device: Device;
  page: number;
  pageNode: PDFDict | undefined;
  /** In which transparent things are mixed there. */
  blending: PDFObject | undefined;
  isImage: boolean;
}

export interface ProfileUse {
  profile: PDFStream;
  page: number;
  pageNode: PDFDict | undefined;
  /** Inks of which there is none leave what is under them. */
  isOverprinted: boolean;
}

export interface InkUse {
  /** A Separation or DeviceN space. */
  space: PDFObject;
  page: number;
}

const SHORT_NAMES = new Map([
  ['G', 'DeviceGray'],
  ['RGB', 'DeviceRGB'],
  ['CMYK', 'DeviceCMYK'],
  ['I', 'Indexed'],
]);

const GRAY = pdfName('DeviceGray');
const INVISIBLE = 3;

/** What is painted in which colours. */
export function createColorUses() {
  const devices = new Map<string, DeviceUse>();
  const profiles = new Map<string, ProfileUse>();
  const inks = new Map<PDFObject, InkUse>();
  const numbers = new Map<unknown, number>();
  const numberOf = (object: unknown) => {
    const number = numbers.get(object) ?? numbers.size;
    numbers.set(object, number);
    return number;
  };
  let hasCalibratedRgb = false;
  let pageNode: PDFDict | undefined;
  let lastState: DrawingState | undefined;

  function note(
    space: PDFObject | undefined,
    place: Place,
    {
      isOverprinted = false,
      isImage = false,
      depth = 0,
    }: { isOverprinted?: boolean; isImage?: boolean; depth?: number } = {},
  ) {
    if (!space || depth > 5) return;
    const { page, blending } = place;
    const follow = (inner: PDFObject | undefined) => note(inner, place, { isOverprinted, isImage, depth: depth + 1 });
    const [family, second, third] = asList(space) ?? [space];
    const name = asName(family) ?? '';
    const device = DEVICES.find(device => device === name);
    const byDefault = device && defaultSpace(device, place.resources);
    if (byDefault) follow(byDefault);
    else if (device) {
      const key = [device, page, numberOf(blending), isImage].join(' ');
      if (!devices.has(key)) devices.set(key, { device, page, pageNode, blending, isImage });
    } else if (name === 'ICCBased') {
      const profile = asStream(second);
      const key = [numberOf(profile), page, isOverprinted].join(' ');
      if (profile && !profiles.has(key)) profiles.set(key, { profile, page, pageNode, isOverprinted });
    } else if (name === 'CalRGB' || name === 'Lab') hasCalibratedRgb = true;
    else if (name === 'Separation' || name === 'DeviceN') {
      if (!inks.has(space)) inks.set(space, { space, page });
      // It only tells what they look like: nothing is printed in it.
      note(third, place, { isImage, depth: depth + 1 });
    } else if (name === 'Indexed' || name === 'Pattern') follow(second);
  }

  function noteInline(operand: Operand | undefined, place: Place) {
    if (Array.isArray(operand)) return noteInline(operand[1], place);
    if (!isName(operand)) return;
    const name = SHORT_NAMES.get(operand.v) ?? operand.v;
    note(objectAt(dictAt(place.resources, 'ColorSpace'), name) ?? pdfName(name), place, { isImage: true });
  }

  return {
    content(place) {
      if (nameAt(place.holder, 'Type') === 'Page') pageNode = place.holder;
    },
    paint({ space }, isStroke, { overprint, hasFixedColor }, place) {
      // It was chosen around the stencil, and is told there.
      if (hasFixedColor) return;
      const isOverprinted = overprint.mode === 1 && (isStroke ? overprint.stroke : overprint.fill);
      note(space, place, { isOverprinted });
    },
    text(_codes, state, place) {
      if (state === lastState || state.hasFixedColor || state.textMode === INVISIBLE) return;
      lastState = state;
      // Both of its colours count, also the one that this way of writing doesn't show. Grey is what none was chosen for.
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

    /** Those that no profile in reach describes: an output profile may. */
    devices: () => [...devices.values()],
    profiles: () => [...profiles.values()],
    inks: () => [...inks.values()],
    /** Also behind a profile. */
    hasRgb: () =>
      hasCalibratedRgb ||
      [...devices.values()].some(({ device }) => device === 'DeviceRGB') ||
      [...profiles.values()].some(({ profile }) => numberAt(profile.dict, 'N') === 3),
  } satisfies Listener & Record<string, unknown>;
}
