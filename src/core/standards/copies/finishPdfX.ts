import { storeXmp } from '../../metadata/xmpEdits';
import { type XmpInfo, xmpPacketX } from '../../metadata/xmpPacket';
import { deleteEntries, dictAt, dictOf, ensureDict, entryAt, infoOf, nameAt, setEntry } from '../../pdf/objects';
import { type PDFDocument, PDFHeader, PDFString } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { hexText } from '../../pdf/textString';
import { embedProfile } from '../colors/embedProfile';
import { cmykProfile, srgbProfile } from '../colors/ownProfiles';
import { PDFX_CONDITION, setIntent } from './printIntent';
import { trimPages } from './trimPages';

/** Makes a finished PDF/A copy a plain PDF/X-4 file. It has its fonts by then, and nothing that doesn't print. */
export async function finishPdfX(doc: PDFDocument, facts: Omit<XmpInfo, 'pdfa' | 'pdfua'>) {
  const { context, catalog } = doc;
  context.header = PDFHeader.forVersion(1, 6);
  deleteEntries(catalog, 'Version');
  setIntent(doc, {
    OutputConditionIdentifier: PDFString.of('Custom'),
    OutputCondition: hexText(PDFX_CONDITION),
    RegistryName: PDFString.of(''),
    Info: hexText(PDFX_CONDITION),
    DestOutputProfile: await embedProfile(context, cmykProfile(), 4),
  });
  storeXmp(doc, latin1(new TextEncoder().encode(xmpPacketX(facts, crypto.randomUUID()))));
  const info = infoOf(doc);
  if (info) setEntry(info, 'Trapped', 'False');

  const space = context.register(context.obj(['ICCBased', await embedProfile(context, srgbProfile(), 3)]));
  for (const [, object] of context.enumerateIndirectObjects()) {
    const holder = dictOf(object);
    if (nameAt(holder, 'Type') !== 'Page' && nameAt(holder, 'Subtype') !== 'Form') continue;
    const resources = dictAt(holder, 'Resources');
    const spaces = resources && ensureDict(resources, 'ColorSpace');
    if (spaces && !entryAt(spaces, 'DefaultRGB')) setEntry(spaces, 'DefaultRGB', space);
  }
  trimPages(doc);
}
