import { asDict, dictAt, dictOf, ensureDict, entryAt, inheritedAt, nameAt, setEntry } from '../../pdf/objects';
import { type PDFDict, type PDFDocument, PDFString } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { embedProfile } from './embedProfile';
import { type IccProfileInfo, type ProfileSpace, readIcc } from './readIcc';

export const DEFAULT_SPACE: Readonly<Record<ProfileSpace, string>> = {
  RGB: 'DefaultRGB',
  CMYK: 'DefaultCMYK',
  GRAY: 'DefaultGray',
};

/** Makes it the document's output profile, and tells by it what those colours are that have none. None is changed. */
export async function applyColorProfile(doc: PDFDocument, bytes: Uint8Array): Promise<IccProfileInfo> {
  const info = readIcc(bytes);
  const { context, catalog } = doc;
  const profile = await embedProfile(context, bytes, info.components);
  const intent = {
    Type: 'OutputIntent',
    S: 'GTS_PDFA1',
    OutputConditionIdentifier: hexText(info.description),
    Info: hexText(info.description),
    RegistryName: PDFString.of(''),
    DestOutputProfile: profile,
  };
  setEntry(catalog, 'OutputIntents', [intent]);

  const space = context.register(context.obj(['ICCBased', profile]));
  const key = DEFAULT_SPACE[info.space];
  for (const resources of resourcesIn(doc)) {
    const spaces = ensureDict(resources, 'ColorSpace');
    if (!entryAt(spaces, key)) setEntry(spaces, key, space);
  }
  return info;
}

/** Of pages and forms, each once. */
export function resourcesIn(doc: PDFDocument): Set<PDFDict> {
  const holders = doc.context.enumerateIndirectObjects().flatMap(([, object]) => dictOf(object) ?? []);
  const own = holders.filter(dict => nameAt(dict, 'Type') === 'Page' || nameAt(dict, 'Subtype') === 'Form');
  const inherited = doc.getPages().map(({ node }) => asDict(inheritedAt(node, 'Resources')));
  return new Set([...own.map(dict => dictAt(dict, 'Resources')), ...inherited].filter(dict => dict !== undefined));
}
