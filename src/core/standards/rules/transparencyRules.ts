import { t } from '../../i18n';
import { familyOf, type Standard } from '../../metadata/standard';
import { annotations } from '../../pdf/annotations';
import {
  asDict,
  asList,
  asName,
  asStream,
  dictAt,
  dictsAt,
  inheritedAt,
  listAt,
  nameAt,
  numberAt,
  objectAt,
  oneOrManyAt,
  setEntry,
  streamAt,
} from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFPage } from '../../pdf/pdflib';
import { isOutputOf, profileOf } from '../colors/storedProfile';
import { drawingsOf } from '../inspection/drawings';
import type { Use } from '../inspection/graphicsUses';
import type { Inspection } from '../inspection/inspection';
import { isBlended, isGroup, isVeil } from '../inspection/veilUses';
import { attachedTwice } from './colorRules';
import { type Rule, type RuleSet, rulesOf } from './rule';
import { shownList } from './shownList';

interface DrawnPage {
  page: PDFPage;
  number: string;
  /** What the ground can be seen through. */
  hasVeil: boolean;
  /** Of the page and of what it draws. */
  groups: PDFDict[];
}

function drawnPages(seen: Inspection): DrawnPage[] {
  const { veils } = seen.once(drawingsOf);
  return seen.doc.getPages().map((page, index) => {
    const drawn = veils.drawnOn(page.node, index);
    const groups = [page.node, ...drawn].filter(isGroup);
    return { page, number: String(index + 1), hasVeil: drawn.some(isVeil), groups };
  });
}

/** Of the colours that a profile describes for a page: since PDF 2.0, one of its own or that of its group may. */
function describedColors({ doc }: Inspection, { node }: PDFPage, standard: Standard): (number | undefined)[] {
  const isNew = familyOf(standard) === 'A-4';
  const intents = (isNew ? [doc.catalog, node] : [doc.catalog]).flatMap(holder => dictsAt(holder, 'OutputIntents'));
  const profiles = intents.map(intent =>
    nameAt(asDict(intent), 'S') === 'GTS_PDFA1' ? streamAt(asDict(intent), 'DestOutputProfile') : undefined,
  );
  if (isNew) profiles.push(asStream(listAt(dictAt(node, 'Group'), 'CS')?.[1]));
  return profiles.flatMap(profile => (profile ? numberAt(profile.dict, 'N') : []));
}

/** Spaces that mean nothing without a profile, and what may tell about them. */
const DEVICES = new Map([
  ['DeviceRGB', { components: [3], byDefault: 'DefaultRGB' }],
  ['DeviceCMYK', { components: [4], byDefault: 'DefaultCMYK' }],
  ['DeviceGray', { components: [1, 3, 4], byDefault: 'DefaultGray' }],
]);

function isDescribed(holder: PDFDict, profiles: (number | undefined)[]): boolean {
  const space: PDFObject | undefined = objectAt(dictAt(holder, 'Group'), 'CS');
  const device = DEVICES.get(asName(space) ?? '');
  if (!device) return true;
  const spaces = dictAt(asDict(inheritedAt(holder, 'Resources')), 'ColorSpace');
  return (
    !!asList(objectAt(spaces, device.byDefault)) || profiles.some(profile => device.components.includes(profile ?? 0))
  );
}

const pageRules: readonly Rule<DrawnPage>[] = [
  {
    line: 'transparency',
    asked: { 'A-1': '6.4', 'X-1a': 'ISO 15930-4', 'X-3': 'ISO 15930-6' },
    isKept: ({ hasVeil, groups }) => !hasVeil && groups.length === 0,
    nameOf: ({ number }) => number,
    says: pages =>
      t('Des éléments transparents, que la norme n’admet pas (page(s) {pages}).', { pages: shownList(pages) }),
  },
  {
    line: 'transparency',
    asked: { 'A-2': '6.2.10', 'A-3': '6.2.10', 'A-4': '6.2.9' },
    isKept({ page, hasVeil }, seen, standard) {
      const isBlendedHere =
        hasVeil || (familyOf(standard) === 'A-4' && annotations(page).some(({ dict }) => isBlended(dict)));
      if (!isBlendedHere || objectAt(dictAt(page.node, 'Group'), 'CS')) return true;
      return describedColors(seen, page, standard).length > 0;
    },
    nameOf: ({ number }) => number,
    says: unclear,
  },
  {
    line: 'transparency',
    asked: { 'A-2': '6.2.10', 'A-3': '6.2.10', 'A-4': '6.2.9' },
    isKept: ({ page, groups }, seen, standard) =>
      groups.every(group => isDescribed(group, describedColors(seen, page, standard))),
    nameOf: ({ number }) => number,
    says: unclear,
  },
  {
    line: 'colors',
    asked: { 'A-4': '6.2.4.2' },
    isKept: ({ page, groups }, { doc }) =>
      !groups.some(group => isOutputOf(profileOf(objectAt(dictAt(group, 'Group'), 'CS')), page.node, doc.catalog)),
    nameOf: ({ number }) => number,
    says: attachedTwice,
  },
];

function unclear(pages: string[]) {
  return t('Rien ne dit en quelles couleurs mélanger les éléments transparents (page(s) {pages}).', {
    pages: shownList(pages),
  });
}

const MODES =
  `Normal Compatible Multiply Screen Overlay Darken Lighten ColorDodge ColorBurn HardLight SoftLight Difference
  Exclusion Hue Saturation Color Luminosity`.split(/\s+/);

const stateRules: readonly Rule<Use>[] = [
  {
    line: 'transparency',
    asked: { 'A-2': '6.2.10', 'A-3': '6.2.10', 'A-4': '6.2.9' },
    isKept({ dict }) {
      const modes = oneOrManyAt(dict, 'BM').map(asName);
      return modes.length === 0 || modes.some(mode => MODES.includes(mode ?? ''));
    },
    // So readers take it.
    mend({ dict }) {
      setEntry(dict, 'BM', 'Normal');
      return true;
    },
    nameOf: ({ page }) => String(page + 1),
    says: pages =>
      t('Des éléments se mélangent d’une façon que la norme ne connaît pas (page(s) {pages}).', {
        pages: shownList(pages),
      }),
  },
];

export const transparencyRules: readonly RuleSet[] = [
  rulesOf(drawnPages, pageRules),
  rulesOf(seen => [...seen.once(drawingsOf).graphics.states.values()], stateRules),
];
