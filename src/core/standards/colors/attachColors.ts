import { ensureDict, entryAt, setEntry } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { drawingsOf } from '../inspection/drawings';
import { inspect } from '../inspection/inspection';
import { DEFAULT_SPACE, resourcesIn } from './applyColorProfile';
import { embedProfile } from './embedProfile';
import { cmykProfile, srgbProfile } from './ownProfiles';

/** What the output profile, of so many components, doesn't describe gets our own: it looks as before. */
export async function attachColors(doc: PDFDocument, components: number): Promise<boolean> {
  const used = new Set(
    inspect(doc)
      .once(drawingsOf)
      .colors.devices()
      .map(({ device }) => device),
  );
  const attach = async (key: string, profile: Uint8Array, count: number) => {
    const space = doc.context.register(doc.context.obj(['ICCBased', await embedProfile(doc.context, profile, count)]));
    for (const resources of resourcesIn(doc)) {
      const spaces = ensureDict(resources, 'ColorSpace');
      if (!entryAt(spaces, key)) setEntry(spaces, key, space);
    }
  };
  const [lacksRgb, lacksCmyk] = [used.has('DeviceRGB') && components !== 3, used.has('DeviceCMYK') && components !== 4];
  if (lacksRgb) await attach(DEFAULT_SPACE.RGB, srgbProfile(), 3);
  if (lacksCmyk) await attach(DEFAULT_SPACE.CMYK, cmykProfile(), 4);
  return lacksRgb || lacksCmyk;
}
