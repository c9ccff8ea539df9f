import { familyOf, type Standard } from '../../metadata/standard';
import { asList, asName, asStream, dictsAt, nameAt, numberAt, objectAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { bytesToNumber, latin1, sameBytes } from '../../pdf/strings';

/** A profile that stands in a document, whatever it is for. */
export interface StoredProfile {
  /** How the profile itself calls the colours that it describes. */
  space: string;
  deviceClass: string;
  version: number;
}

const COMPONENTS = new Map([
  ['GRAY', 1],
  ['RGB', 3],
  ['Lab', 3],
  ['CMYK', 4],
]);
export const componentsOf = ({ space }: StoredProfile) => COMPONENTS.get(space);

const known = new WeakMap<PDFStream, StoredProfile | null>();

/** Nothing when it is no profile, or cut off. */
export function storedProfile(stream: PDFStream): StoredProfile | undefined {
  if (!known.has(stream)) known.set(stream, read(readableBytes(stream)));
  return known.get(stream) ?? undefined;
}

function read(bytes: Uint8Array | undefined): StoredProfile | null {
  const isWhole = bytes && bytes.length >= 132 && bytesToNumber(bytes, 0, 4) <= bytes.length;
  const wordAt = (at: number) => latin1((bytes as Uint8Array).subarray(at, at + 4)).trim();
  if (!isWhole || wordAt(36) !== 'acsp') return null;
  return { space: wordAt(16), deviceClass: wordAt(12), version: bytes[8] as number };
}

/** For the output, it describes a screen or a printer. Later versions than these came after the standard. */
export function isFit(profile: StoredProfile | undefined, isOutput: boolean, standard: Standard): boolean {
  const latest = ['A-1', 'X-1a', 'X-3'].includes(familyOf(standard)) ? 2 : 4;
  const classes = isOutput ? ['prtr', 'mntr'] : ['prtr', 'mntr', 'scnr', 'spac'];
  return (
    !!profile &&
    profile.version <= latest &&
    classes.includes(profile.deviceClass) &&
    COMPONENTS.has(profile.space) &&
    !(isOutput && profile.space === 'Lab')
  );
}

const intentKind = (standard: Standard) => (standard.startsWith('A-') ? 'GTS_PDFA1' : 'GTS_PDFX');

export const intentsAt = (holder: PDFDict | undefined) => (holder ? dictsAt(holder, 'OutputIntents') : []) as PDFDict[];

/** Whether the inks of a space that has a profile are those of the output, and would be converted for nothing. */
export function isOutputOf(profile: PDFStream | undefined, ...holders: (PDFDict | undefined)[]): boolean {
  const outputs = holders.flatMap(intentsAt).map(intent => asStream(objectAt(intent, 'DestOutputProfile')));
  return outputs.some(output => isSameCmyk(profile, output));
}

export function isSameCmyk(profile: PDFStream | undefined, other: PDFStream | undefined): boolean {
  if (!profile || !other || numberAt(profile.dict, 'N') !== 4) return false;
  const bytes = readableBytes(profile);
  return profile === other || (!!bytes && sameBytes(bytes, readableBytes(other) ?? new Uint8Array()));
}

/** Of a space that has one. */
export function profileOf(space: PDFObject | undefined): PDFStream | undefined {
  const [family, profile] = asList(space) ?? [];
  return asName(family) === 'ICCBased' ? asStream(profile) : undefined;
}

/** The profile that tells what the colours without one are. In PDF/A-4 a page can have its own. */
export function outputProfile(doc: PDFDocument, standard: Standard, page?: PDFDict): StoredProfile | undefined {
  const holders = standard.startsWith('A-4') ? [page, doc.catalog] : [doc.catalog];
  const intents = holders.flatMap(intentsAt).filter(intent => nameAt(intent, 'S') === intentKind(standard));
  const streams = intents.flatMap(intent => asStream(objectAt(intent, 'DestOutputProfile')) ?? []);
  return streams.map(storedProfile).find(profile => isFit(profile, true, standard));
}
