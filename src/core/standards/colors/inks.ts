import { fingerprint } from '../../pdf/fingerprint';
import { asDict, asList, asName, dictAt, entriesOf, listAt } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { colorsOf } from '../inspection/colors';
import type { Inspection } from '../inspection/inspection';

/** An ink that pages print with, alone or mixed with others. */
export interface Ink {
  name: string;
  /** The Separation space that tells what it looks like; nothing when none does. */
  space: PDFObject | undefined;
}

const PROCESS = ['Cyan', 'Magenta', 'Yellow', 'Black', 'None'];

export const inksOf = (seen: Inspection): Ink[] => seen.once(colorsOf).inks.flatMap(({ space }) => inksIn(space));

function inksIn(space: PDFObject): Ink[] {
  const [family, name] = asList(space) ?? [];
  if (asName(family) === 'Separation') return [{ name: asName(name) ?? '', space }];
  const described = colorantsOf(space).flatMap(([, colorant]) => (colorant ? inksIn(colorant) : []));
  return [...described, ...undescribedIn(space).map(name => ({ name, space: undefined }))];
}

const detailsOf = (space: PDFObject): PDFDict | undefined => asDict(asList(space)?.[4]);
const colorantsOf = (space: PDFObject) => entriesOf(dictAt(detailsOf(space), 'Colorants'));
const textsOf = (names: readonly (PDFObject | undefined)[] = []) => names.map(name => asName(name) ?? '');

export const namesIn = (space: PDFObject) => textsOf(asList(asList(space)?.[1]));

/** Inks of a DeviceN space of which it only tells how they look together. */
export function undescribedIn(space: PDFObject): string[] {
  const known = [
    ...PROCESS,
    ...colorantsOf(space).map(([name]) => name),
    ...textsOf(listAt(dictAt(detailsOf(space), 'Process'), 'Components')),
  ];
  return namesIn(space).filter(name => !known.includes(name));
}

/** A text that is the same for inks that look alike. */
export const lookOf = ({ space }: Ink) => {
  const [, , alternate, tint] = asList(space) ?? [];
  return [alternate, tint].map(part => fingerprint(part)).join(' ');
};
