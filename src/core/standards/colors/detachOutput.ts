import { deleteEntries, dictAt, entriesOf, nameAt, pdfName } from '../../pdf/objects';
import type { PDFObject } from '../../pdf/pdflib';
import { dictsOf } from '../inspection/dicts';
import type { Inspection } from '../inspection/inspection';
import { settle } from './attachColors';
import { isOutputOf, profileOf } from './storedProfile';

/** Inks that have the very profile of the output do without: they are described by that, and look the same. */
export function detachOutput(seen: Inspection): boolean {
  const { catalog } = seen.doc;
  const dicts = seen.once(dictsOf);
  const known = new Map<PDFObject, boolean>();
  const isOutput = (space: PDFObject | undefined) => {
    const profile = profileOf(space);
    if (!profile) return false;
    if (!known.has(profile)) known.set(profile, isOutputOf(profile, catalog));
    return known.get(profile) === true;
  };
  const defaults = dicts.flatMap(dict =>
    entriesOf(dictAt(dict, 'ColorSpace')).filter(([key]) => key === 'DefaultCMYK'),
  );
  // There, inks without a profile would be others.
  if (defaults.some(([, space]) => !isOutput(space))) return false;
  for (const dict of dicts) settle(dict, isOutput, pdfName('DeviceCMYK'));
  for (const spaces of dicts) if (nameAt(spaces, 'DefaultCMYK') === 'DeviceCMYK') deleteEntries(spaces, 'DefaultCMYK');
  const isChanged = [...known.values()].includes(true);
  if (isChanged) seen.noteRedrawn();
  return isChanged;
}
