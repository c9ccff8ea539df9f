import { kindOf } from '../../grayscale/spaces';
import { familyOf, type Standard } from '../../metadata/standard';
import { asStream, deleteEntries, nameAt, objectAt, setEntry, textAt } from '../../pdf/objects';
import { type PDFDict, PDFString } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { hexText } from '../../pdf/textString';
import { dictsOf } from '../inspection/dicts';
import type { Inspection } from '../inspection/inspection';
import { embedProfile } from './embedProfile';
import { cmykProfile, srgbProfile } from './ownProfiles';
import { readIcc } from './readIcc';
import { intentsAt, isFit, profileOf, storedProfile } from './storedProfile';

const SRGB = 'sRGB IEC61966-2.1';

/**
 * An archive tells in which colours it is meant to be seen: in its own, when it has a profile for them. Says whether inks
 * got a profile so.
 */
export async function giveOutputIntent(seen: Inspection, standard: Standard): Promise<boolean> {
  const { context, catalog } = seen.doc;
  const isGood = (intent: PDFDict) => {
    const profile = asStream(objectAt(intent, 'DestOutputProfile'));
    return !!profile && isFit(storedProfile(profile), true, standard);
  };
  const known = intentsAt(catalog).filter(isGood);
  const own = known.find(intent => nameAt(intent, 'S') === 'GTS_PDFA1') ?? known[0];
  const inks = familyOf(standard) === 'A-4' && (!own || isSrgb(own)) ? mixedInks(seen, standard) : undefined;
  if (own && !inks) {
    deleteEntries(own, 'DestOutputProfileRef');
    if (!textAt(own, 'OutputConditionIdentifier')) setEntry(own, 'OutputConditionIdentifier', PDFString.of('Custom'));
    setEntry(own, 'S', 'GTS_PDFA1');
    setEntry(catalog, 'OutputIntents', [own]);
    return false;
  }
  const name = inks ? hexText(readIcc(inks).description) : PDFString.of(SRGB);
  const intent = {
    Type: 'OutputIntent',
    S: 'GTS_PDFA1',
    OutputConditionIdentifier: name,
    Info: name,
    DestOutputProfile: await embedProfile(context, inks ?? srgbProfile(), inks ? 4 : 3),
  };
  setEntry(catalog, 'OutputIntents', [intent]);
  return inks !== undefined;
}

function isSrgb(intent: PDFDict): boolean {
  const profile = asStream(objectAt(intent, 'DestOutputProfile'));
  return (
    !!profile &&
    storedProfile(profile)?.space === 'RGB' &&
    /sRGB/.test(readIcc(readableBytes(profile) as Uint8Array).description)
  );
}

/**
 * The profile of inks in which transparent things are mixed: ours, where none tells what they are. PDF/A-4 wants what is
 * painted in the same ones to have none of its own, so that of the output has to describe both.
 */
function mixedInks(seen: Inspection, standard: Standard): Uint8Array | undefined {
  const spaces = seen
    .once(dictsOf)
    .flatMap(dict => (nameAt(dict, 'S') === 'Transparency' ? (objectAt(dict, 'CS') ?? []) : []))
    .filter(space => kindOf(space) === 'cmyk');
  const profile = spaces.map(profileOf).find(profile => profile && isFit(storedProfile(profile), true, standard));
  return readableBytes(profile) ?? (spaces.length ? cmykProfile() : undefined);
}
