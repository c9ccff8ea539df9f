import { kindOf } from '../../grayscale/spaces';
import { t } from '../../i18n';
import type { Standard } from '../../metadata/standard';
import { asStream, entryAt, numberAt, objectAt } from '../../pdf/objects';
import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { type Ink, inksOf, lookOf } from '../colors/inks';
import { settleColors } from '../colors/settleColors';
import {
  componentsOf,
  intentsAt,
  isFit,
  isOutputOf,
  isSameCmyk,
  outputProfile,
  profileOf,
  storedProfile,
} from '../colors/storedProfile';
import { colorsOf, type DeviceUse, type ProfileUse } from '../inspection/colors';
import type { Inspection } from '../inspection/inspection';
import { type Asked, type Rule, type RuleSet, rulesOf } from './rule';
import { onPages, pageNumber, shownList } from './shownList';

const later = (clause: string): Asked => ({ 'A-2': clause, 'A-3': clause, 'A-4': clause });

const INTENTS: Asked = { 'A-1': '6.2.2', ...later('6.2.3') };

interface Intent {
  dict: PDFDict;
  profile: PDFStream | undefined;
  /** The profile of the first output intent beside it. */
  first: PDFStream | undefined;
}

function intentsOf({ doc }: Inspection): Intent[] {
  return [doc.catalog, ...doc.getPages().map(({ node }) => node)].flatMap(holder => {
    const intents = intentsAt(holder).map(dict => ({ dict, profile: asStream(objectAt(dict, 'DestOutputProfile')) }));
    const first = intents.find(({ profile }) => profile)?.profile;
    return intents.map(intent => ({ ...intent, first }));
  });
}

function countsItsInks(profile: PDFStream) {
  const [told, stored] = [numberAt(profile.dict, 'N'), storedProfile(profile)];
  return told === undefined || (!!stored && componentsOf(stored) === told);
}

const intentRules: readonly Rule<Intent>[] = [
  {
    line: 'outputIntent',
    asked: INTENTS,
    isKept: ({ profile }, _seen, standard) =>
      !profile || (isFit(storedProfile(profile), true, standard) && countsItsInks(profile)),
    says: () => t('Le profil de couleur de sortie est endommagé, ou d’une sorte que la norme n’admet pas.'),
  },
  {
    line: 'outputIntent',
    asked: INTENTS,
    isKept: ({ profile, first }) => !profile || profile === first,
    says: () => t('Le document a plusieurs profils de couleur de sortie : la norme n’en admet qu’un.'),
  },
  {
    line: 'outputIntent',
    asked: later('6.2.3'),
    isKept: ({ dict }) => !entryAt(dict, 'DestOutputProfileRef'),
    says: () => t('Le profil de couleur de sortie est dans un autre fichier : la norme le demande dans le document.'),
  },
];

const NAMES = { DeviceGray: 'GRAY', DeviceRGB: 'RGB', DeviceCMYK: 'CMYK' };
const shownName = { DeviceGray: () => t('gris'), DeviceRGB: () => t('RVB'), DeviceCMYK: () => t('CMJN') };
const BLENDING = { DeviceGray: undefined, DeviceRGB: 'rgb', DeviceCMYK: 'cmyk' };

/** The output profile tells what greys are, whatever it is made for. */
function isDescribed({ device, pageNode, blending }: DeviceUse, { doc }: Inspection, standard: Standard) {
  const output = outputProfile(doc, standard, pageNode);
  if (output && (device === 'DeviceGray' || output.space === NAMES[device])) return true;
  return standard.startsWith('A-4') && !!blending && kindOf(blending) === BLENDING[device];
}

const deviceRules: readonly Rule<DeviceUse>[] = [
  {
    line: 'colors',
    asked: { 'A-1': '6.2.3.3', ...later('6.2.4.3') },
    isKept: isDescribed,
    nameOf: pageNumber,
    says: (names, uses) =>
      t('Couleurs sans profil, que chaque appareil montre à sa façon ({colors}) : page(s) {pages}.', {
        colors: [...new Set(uses.map(({ device }) => shownName[device]()))].join(', '),
        ...onPages(names),
      }),
  },
];

const isCmyk = ({ profile }: ProfileUse) => numberAt(profile.dict, 'N') === 4;

const profileRules: readonly Rule<ProfileUse>[] = [
  {
    line: 'colors',
    asked: { 'A-1': '6.2.3.2', ...later('6.2.4.2') },
    isKept({ profile }, _seen, standard) {
      const stored = storedProfile(profile);
      return isFit(stored, false, standard) && !!stored && componentsOf(stored) === numberAt(profile.dict, 'N');
    },
    nameOf: pageNumber,
    says: names =>
      t('Profil de couleur endommagé, ou d’une sorte que la norme n’admet pas : page(s) {pages}.', onPages(names)),
  },
  {
    line: 'colors',
    asked: later('6.2.4.2'),
    isKept: use => !use.isOverprinted || !isCmyk(use),
    nameOf: pageNumber,
    says: names => t('Surimpression que la norme n’admet pas avec un profil CMJN : page(s) {pages}.', onPages(names)),
  },
  {
    line: 'colors',
    asked: { 'A-4': '6.2.4.2' },
    isKept: ({ profile, pageNode, blending }, { doc }) =>
      !isOutputOf(profile, pageNode, doc.catalog) && !isSameCmyk(profile, profileOf(blending)),
    nameOf: pageNumber,
    says: attachedTwice,
  },
];

export function attachedTwice(pages: string[]) {
  return t(
    'Couleurs CMJN auxquelles le profil de sortie est attaché une seconde fois : page(s) {pages}.',
    onPages(pages),
  );
}

/** Of each name, what the first one looks like. */
function looksOf(seen: Inspection) {
  const looks = new Map<string, string>();
  for (const ink of seen.once(inksOf)) if (ink.space && !looks.has(ink.name)) looks.set(ink.name, lookOf(ink));
  return looks;
}

const inkRules: readonly Rule<Ink>[] = [
  {
    line: 'colors',
    asked: later('6.2.4.4'),
    isKept: ({ space }) => space !== undefined,
    nameOf: ({ name }) => name,
    says: names => t('Tons directs dont le document ne dit pas l’aspect : {names}.', { names: shownList(names) }),
  },
  {
    line: 'colors',
    asked: later('6.2.4.4'),
    isKept: (ink, seen) => !ink.space || lookOf(ink) === seen.once(looksOf).get(ink.name),
    nameOf: ({ name }) => name,
    says: names => t('Tons directs décrits de plusieurs façons : {names}.', { names: shownList(names) }),
  },
];

const checks = [
  rulesOf(intentsOf, intentRules),
  rulesOf(seen => seen.once(colorsOf).devices, deviceRules),
  rulesOf(seen => seen.once(colorsOf).profiles, profileRules),
  rulesOf(inksOf, inkRules),
];

export const colorRules: readonly RuleSet[] = [
  // What one of them needs changes what the others find: a copy settles them together.
  { check: (...asked) => checks.flatMap(rules => rules.check(...asked)), mend: settleColors },
];
