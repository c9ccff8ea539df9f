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
  const uses = seen.once(colorsOf).devices.filter(use => use.device === device);
  const dicts = seen.once(dictsOf);
  // Transparent things may be mixed in colours with which nothing is painted.
  const isMixedIn = (dict: PDFDict) => nameAt(dict, 'S') === 'Transparency' && nameAt(dict, 'CS') === device;
  if (!uses.length && !dicts.some(isMixedIn)) return NOTHING;

  const { context } = doc;
  const ours = context.register(context.obj(['ICCBased', await embedProfile(context, profile(), components)]));
  const key = defaultName(device);
  // What the resources tell about their colours holds for all that they name.
  for (const dict of dicts) {
    const own = entryAt(dictAt(dict, 'ColorSpace'), key);
    const named = own ? ['XObject', 'Shading', 'Pattern'].flatMap(kind => entriesOf(dictAt(dict, kind))) : [];
    for (const [, drawn] of named) {
      for (const holder of [dictOf(drawn), dictOf(objectAt(dictOf(drawn), 'Shading'))])
        if (own && holder) settle(holder, device, own);
    }
  }
  const images = dicts.filter(dict => settle(dict, device, ours) && nameAt(dict, 'Subtype') === 'Image').length;

  const resources = new Set([...resourcesIn(doc), ...dicts.flatMap(dict => dictAt(dict, 'Resources') ?? [])]);
  for (const dict of resources) {
    const spaces = ensureDict(dict, 'ColorSpace');
    if (!entryAt(spaces, key)) setEntry(spaces, key, ours);
  }
  return { images, content: uses.some(use => !use.isImage) };
}

/** Gives an image, a shading, a group or named spaces the profile. Says whether the colours were the device's own. */
function settle(dict: PDFDict, device: Device, profile: PDFObject): boolean {
  let isOwn = false;
  for (const key of ['ColorSpace', 'CS']) {
    const space = objectAt(dict, key);
    const named = asDict(space);
    if (named) {
      for (const [name, space] of entriesOf(named)) {
        if (asName(space) === device) setEntry(named, name, profile);
        else settleArray(space, device, profile);
      }
    } else if (asName(space) === device) {
      setEntry(dict, key, profile);
      isOwn = true;
    } else settleArray(space, device, profile);
  }
  return isOwn;
}

/** Where a space stands that others are made of. */
const INNER: Readonly<Record<string, number>> = { Indexed: 1, Pattern: 1, Separation: 2, DeviceN: 2 };

function settleArray(space: PDFObject | undefined, device: Device, profile: PDFObject, depth = 0) {
  if (!(space instanceof PDFArray) || depth > 5) return;
  const family = asName(space.lookup(0)) ?? '';
  const at = INNER[family];
  if (at === undefined) return;
  const inner = space.lookup(at);
  if (asName(inner) === device) space.set(at, profile);
  else settleArray(inner, device, profile, depth + 1);
  const colorants = family === 'DeviceN' ? dictAt(asDict(space.lookup(4)), 'Colorants') : undefined;
  for (const [, colorant] of entriesOf(colorants)) settleArray(colorant, device, profile, depth + 1);
}
