import { familyOf, type Standard } from '../../metadata/standard';
import { numberAt, setEntry } from '../../pdf/objects';
import { colorsOf } from '../inspection/colors';
import { dictsOf } from '../inspection/dicts';
import type { Inspection } from '../inspection/inspection';
import { type Attached, attachColors, usesOf } from './attachColors';
import { describeInks } from './describeInks';
import { detachOutput } from './detachOutput';
import { giveOutputIntent } from './outputIntent';
import { renewProfiles } from './renewProfiles';
import { componentsOf, outputProfile } from './storedProfile';

/** What a copy has attached to our print profile: `seen.once(attachedCmyk)`. */
export const attachedCmyk = (): Attached => ({ images: 0, content: false });

/** For an archive: all colours get a profile that tells what they are. None is changed. */
export async function settleColors(seen: Inspection, standard: Standard) {
  if (!standard.startsWith('A-')) return;
  const { doc } = seen;
  await renewProfiles(seen, standard);
  const hasOurInks = await giveOutputIntent(seen, standard);
  const now = familyOf(standard) === 'A-4' && detachOutput(seen) ? seen.again() : seen;
  const output = outputProfile(doc, standard);
  const { cmyk } = await attachColors(doc, output && componentsOf(output), now);
  Object.assign(seen.once(attachedCmyk), hasOurInks ? usesOf(now, 'DeviceCMYK') : cmyk);

  if (familyOf(standard) === 'A-1') return;
  await describeInks(now);
  const isOverprinted = now
    .once(colorsOf)
    .profiles.some(use => use.isOverprinted && numberAt(use.profile.dict, 'N') === 4);
  if (isOverprinted || cmyk.images > 0 || cmyk.content) endOverprintMode(seen);
}

/** Overprinting so only concerns colours that have no profile. */
function endOverprintMode(seen: Inspection) {
  for (const dict of seen.once(dictsOf)) {
    if (numberAt(dict, 'OPM') !== 1) continue;
    setEntry(dict, 'OPM', 0);
    seen.noteRedrawn();
  }
}
