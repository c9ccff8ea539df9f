import { createNumbering } from '../../../shared/numbering';
import { asList, asName, asStream, numberAt } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFStream } from '../../pdf/pdflib';
import type { Painted } from './colorUses';
import { DEVICES, type Device, defaultSpace } from './deviceSpaces';
import { drawingsOf } from './drawings';
import type { Inspection } from './inspection';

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
  /** In which transparent things are mixed there. */
  blending: PDFObject | undefined;
  /** Inks of which there is none leave what is under them. */
  isOverprinted: boolean;
}

export interface InkUse {
  /** A Separation or DeviceN space. */
  space: PDFObject;
  page: number;
}

/** The colours of all that is painted: `seen.once(colorsOf)`. A mended document may have a profile for them. */
export function colorsOf(seen: Inspection) {
  const devices = new Map<string, DeviceUse>();
  const profiles = new Map<string, ProfileUse>();
  const inks = new Map<PDFObject, InkUse>();
  const numberOf = createNumbering();
  let hasCalibratedRgb = false;

  function read(space: PDFObject | undefined, painted: Painted, depth = 0) {
    if (!space || depth > 5) return;
    const { place, pageNode, isOverprinted, isImage } = painted;
    const { page, blending } = place;
    const follow = (inner: PDFObject | undefined) => read(inner, painted, depth + 1);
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
      const key = [numberOf(profile), page, numberOf(blending), isOverprinted].join(' ');
      if (profile && !profiles.has(key)) profiles.set(key, { profile, page, pageNode, blending, isOverprinted });
    } else if (name === 'CalRGB' || name === 'Lab') hasCalibratedRgb = true;
    else if (name === 'Separation' || name === 'DeviceN') {
      if (!inks.has(space)) inks.set(space, { space, page });
      // This space only tells what the inks look like: nothing is printed in it.
      read(third, { ...painted, isOverprinted: false }, depth + 1);
    } else if (name === 'Indexed' || name === 'Pattern') follow(second);
  }
  for (const painted of seen.once(drawingsOf).colors.painted) read(painted.space, painted);

  const hasRgb =
    hasCalibratedRgb ||
    [...devices.values()].some(({ device }) => device === 'DeviceRGB') ||
    [...profiles.values()].some(({ profile }) => numberAt(profile.dict, 'N') === 3);
  return {
    /** Colour spaces that no profile in reach describes: an output profile may. */
    devices: [...devices.values()],
    profiles: [...profiles.values()],
    inks: [...inks.values()],
    /** Also behind a profile. */
    hasRgb,
  };
}
