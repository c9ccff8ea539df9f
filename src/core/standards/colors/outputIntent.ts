import type { Standard } from '../../metadata/standard';
import { asStream, deleteEntries, nameAt, objectAt, setEntry, textAt } from '../../pdf/objects';
import { type PDFDict, type PDFDocument, PDFString } from '../../pdf/pdflib';
import { embedProfile } from './embedProfile';
import { srgbProfile } from './ownProfiles';
import { intentsAt, isFit, storedProfile } from './storedProfile';

const SRGB = 'sRGB IEC61966-2.1';

/** An archive tells in which colours it is meant to be seen: in its own, when it has a profile for them. */
export async function giveOutputIntent(doc: PDFDocument, standard: Standard) {
  const { context, catalog } = doc;
  const isGood = (intent: PDFDict) => {
    const profile = asStream(objectAt(intent, 'DestOutputProfile'));
    return !!profile && isFit(storedProfile(profile), true, standard);
  };
  const known = intentsAt(catalog).filter(isGood);
  const own = known.find(intent => nameAt(intent, 'S') === 'GTS_PDFA1') ?? known[0];
  if (own) {
    deleteEntries(own, 'DestOutputProfileRef');
    if (!textAt(own, 'OutputConditionIdentifier')) setEntry(own, 'OutputConditionIdentifier', PDFString.of('Custom'));
    setEntry(own, 'S', 'GTS_PDFA1');
    return setEntry(catalog, 'OutputIntents', [own]);
  }
  const intent = {
    Type: 'OutputIntent',
    S: 'GTS_PDFA1',
    OutputConditionIdentifier: PDFString.of(SRGB),
    Info: PDFString.of(SRGB),
    DestOutputProfile: await embedProfile(context, srgbProfile(), 3),
  };
  setEntry(catalog, 'OutputIntents', [intent]);
}
