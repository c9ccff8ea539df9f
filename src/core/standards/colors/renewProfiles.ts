import type { Standard } from '../../metadata/standard';
import { asStream, numberAt, objectAt, setEntry } from '../../pdf/objects';
import { PDFRawStream, type PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { colorsOf } from '../inspection/colors';
import type { Inspection } from '../inspection/inspection';
import { embedProfile } from './embedProfile';
import { olderProfile } from './olderProfile';
import { cmykProfile, srgbProfile } from './ownProfiles';
import { componentsOf, intentsAt, isFit, storedProfile } from './storedProfile';

/** Profiles that are too new for the standard are written as older ones, and damaged ones replaced: readers ignore them. */
export async function renewProfiles(seen: Inspection, standard: Standard) {
  const { context, catalog } = seen.doc;
  const used = seen.once(colorsOf).profiles.map(({ profile }) => profile);
  const outputs = intentsAt(catalog).flatMap(intent => asStream(objectAt(intent, 'DestOutputProfile')) ?? []);
  for (const profile of new Set([...used, ...outputs])) {
    const renewed = isFit(storedProfile(profile), false, standard) ? undefined : renewedBytes(profile);
    const ref = context.getObjectRef(profile);
    if (!renewed || !ref) continue;
    const stream = context.lookup(await embedProfile(context, renewed, numberAt(profile.dict, 'N') ?? 3));
    if (stream instanceof PDFRawStream) context.assign(ref, stream);
  }
  for (const output of outputs) {
    const profile = used.includes(output) ? undefined : storedProfile(output);
    if (profile) setEntry(output.dict, 'N', componentsOf(profile));
  }
}

function renewedBytes(profile: PDFStream) {
  if (storedProfile(profile)) return olderProfile(readableBytes(profile) as Uint8Array);
  const components = numberAt(profile.dict, 'N');
  if (components === 3) return srgbProfile();
  return components === 4 ? cmykProfile() : undefined;
}
