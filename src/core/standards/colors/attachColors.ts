import {
  asDict,
  asName,
  dictAt,
  dictOf,
  ensureDict,
  entriesOf,
  entryAt,
  nameAt,
  objectAt,
  setEntry,
} from '../../pdf/objects';
import { PDFArray, type PDFDict, type PDFDocument, type PDFObject } from '../../pdf/pdflib';
import { colorsOf } from '../inspection/colors';
import { type Device, defaultName } from '../inspection/deviceSpaces';
import { dictsOf } from '../inspection/dicts';
import { type Inspection, inspect } from '../inspection/inspection';
import { resourcesIn } from './applyColorProfile';
import { embedProfile } from './embedProfile';
import { cmykProfile, srgbProfile } from './ownProfiles';

export interface Attached {
  /** Images whose colours no profile told. */
  images: number;
  /** Whether pages also paint with such colours. */
  content: boolean;
}

const NOTHING: Attached = { images: 0, content: false };

/** What the output profile, of so many components, doesn't describe gets ours: it looks as before. */
export async function attachColors(doc: PDFDocument, components: number | undefined, seen = inspect(doc)) {
  const rgb = components === 3 ? NOTHING : await profileRgb(seen);
  const cmyk = components === 4 ? NOTHING : await profileCmyk(seen);
  return { rgb, cmyk, isChanged: [rgb, cmyk].some(({ images, content }) => images > 0 || content) };
}

export const profileRgb = (seen: Inspection) => attach(seen, 'DeviceRGB', srgbProfile, 3);

/** Attaches all CMYK of which no profile tells what it is to ours. No colour value changes. */
export const profileCmyk = (seen: Inspection) => attach(seen, 'DeviceCMYK', cmykProfile, 4);

async function attach(seen: Inspection, device: Device, profile: () => Uint8Array, components: number) {
  const { doc } = seen;
  const isUsed = seen.once(colorsOf).devices.some(use => use.device === device);
  const dicts = seen.once(dictsOf);
  // Transparent things may be mixed in colours with which nothing is painted.
  const isMixedIn = (dict: PDFDict) => nameAt(dict, 'S') === 'Transparency' && nameAt(dict, 'CS') === device;
  if (!isUsed && !dicts.some(isMixedIn)) return NOTHING;

  const { context } = doc;
  const ours = context.register(context.obj(['ICCBased', await embedProfile(context, profile(), components)]));
  const key = defaultName(device);
  const isDevice = (space: PDFObject | undefined) => asName(space) === device;
  // What the resources tell about their colours holds for all that they name.
  for (const dict of dicts) {
    const own = entryAt(dictAt(dict, 'ColorSpace'), key);
    const named = own ? ['XObject', 'Shading', 'Pattern'].flatMap(kind => entriesOf(dictAt(dict, kind))) : [];
    for (const [, drawn] of named) {
      for (const holder of [dictOf(drawn), dictOf(objectAt(dictOf(drawn), 'Shading'))])
        if (own && holder) settle(holder, isDevice, own);
    }
  }
  const attached = usesOf(seen, device);
  for (const dict of dicts) settle(dict, isDevice, ours);

  const resources = new Set([...resourcesIn(doc), ...dicts.flatMap(dict => dictAt(dict, 'Resources') ?? [])]);
  for (const dict of resources) {
    const spaces = ensureDict(dict, 'ColorSpace');
    if (!entryAt(spaces, key)) setEntry(spaces, key, ours);
  }
  return attached;
}

export function usesOf(seen: Inspection, device: Device): Attached {
  const images = seen
    .once(dictsOf)
    .filter(dict => nameAt(dict, 'Subtype') === 'Image' && nameAt(dict, 'ColorSpace') === device);
  const uses = seen.once(colorsOf).devices.filter(use => use.device === device);
  return { images: images.length, content: uses.some(use => !use.isImage) };
}

type IsMeant = (space: PDFObject | undefined) => boolean;

/** Gives an image, a shading, a group or named spaces another space in place of each that is meant. */
export function settle(dict: PDFDict, isMeant: IsMeant, by: PDFObject) {
  for (const key of ['ColorSpace', 'CS']) {
    const space = objectAt(dict, key);
    const named = asDict(space);
    if (named) {
      for (const [name, space] of entriesOf(named)) {
        if (isMeant(space)) setEntry(named, name, by);
        else settleArray(space, isMeant, by);
      }
    } else if (isMeant(space)) setEntry(dict, key, by);
    else settleArray(space, isMeant, by);
  }
}

/** Where a space stands that others are made of. */
const INNER: Readonly<Record<string, number>> = { Indexed: 1, Pattern: 1, Separation: 2, DeviceN: 2 };

function settleArray(space: PDFObject | undefined, isMeant: IsMeant, by: PDFObject, depth = 0) {
  if (!(space instanceof PDFArray) || depth > 5) return;
  const family = asName(space.lookup(0)) ?? '';
  const at = INNER[family];
  if (at === undefined) return;
  const inner = space.lookup(at);
  if (isMeant(inner)) space.set(at, by);
  else settleArray(inner, isMeant, by, depth + 1);
  const colorants = family === 'DeviceN' ? dictAt(asDict(space.lookup(4)), 'Colorants') : undefined;
  for (const [, colorant] of entriesOf(colorants)) settleArray(colorant, isMeant, by, depth + 1);
}
