import { t } from '../../i18n';
import { isDescribed, listsItsGlyphs, listsItsWidths } from '../fonts/descriptionFaults';
import {
  fitsItsCMap,
  hasGlyphMap,
  hasKnownCMap,
  hasRegularEncoding,
  hasUsualNumbers,
  writesOneWay,
} from '../fonts/encodingFaults';
import { embedCMap } from '../fonts/mending/embedCMap';
import { keepLetters } from '../fonts/mending/keepLetters';
import { mendCollection, mendDirection, mendGlyphMap } from '../fonts/mending/mendComposite';
import { mendDescription } from '../fonts/mending/mendDescription';
import { mendEncoding } from '../fonts/mending/mendEncoding';
import { dropLists, mendLists } from '../fonts/mending/mendLists';
import { mendPrivateText } from '../fonts/mending/mendPrivateText';
import { mendProgram, tidyPrograms } from '../fonts/mending/mendProgram';
import { mendUnicode } from '../fonts/mending/mendUnicode';
import { mendWidths } from '../fonts/mending/mendWidths';
import { replaceGaps, respaceText } from '../fonts/mending/respaceText';
import { drawsAll, hasRightWidths, hasSoundProgram, showsNoMissingSign } from '../fonts/programFaults';
import { actualTexts, codesTellText, isPublicText, privateTextIsExplained } from '../fonts/unicodeFaults';
import { fontName, hasProgram, isVisible, usedFonts } from '../fonts/usedFonts';
import type { FontUse } from '../inspection/fontUses';
import { type Rule, type RuleSet, rulesOf } from './rule';

type FontRule = Rule<FontUse>;

const joined = (text: (values: { join: string }) => string) => (names: string[]) => text({ join: names.join(', ') });

const irregularCoding: Pick<FontRule, 'line' | 'says'> = {
  line: 'fonts',
  says: joined(values => t('Polices au codage irrégulier : {join}.', values)),
};
const wrongWidths: Pick<FontRule, 'line' | 'says'> = {
  line: 'fonts',
  says: joined(values => t('Polices aux largeurs de caractères inexactes : {join}.', values)),
};
const missingLetters: Pick<FontRule, 'line' | 'says'> = {
  line: 'fonts',
  says: joined(values => t('Polices auxquelles manquent des caractères du texte : {join}.', values)),
};

const rules: FontRule[] = [
  {
    line: 'fonts',
    asked: {
      'A-1': '6.3.4',
      'A-2': '6.2.11.4.1',
      'A-3': '6.2.11.4.1',
      'A-4': '6.2.10.4.1',
      'UA-1': '7.21.4.1',
      'X-1a': '',
      'X-3': '',
      'X-4': '',
      'E-1': '',
      USPTO: '',
    },
    toldBy: 'nonEmbeddedFonts',
    isKept: use => !isVisible(use) || hasProgram(use.font),
    says: joined(values => t('Non incorporées : {join}.', values)),
  },
  {
    line: 'fonts',
    asked: { 'A-1': '6.3.2', 'A-2': '6.2.11.2', 'A-3': '6.2.11.2', 'A-4': '6.2.10.2', 'UA-1': '7.21.4.1' },
    isKept: hasSoundProgram,
    mend: mendProgram,
    says: joined(values => t('Polices endommagées : {join}.', values)),
  },
  {
    line: 'fonts',
    asked: { 'A-1': '6.3.2', 'A-2': '6.2.11.2', 'A-3': '6.2.11.2', 'A-4': '6.2.10.2' },
    isKept: ({ font }) => isDescribed(font),
    mend: mendDescription,
    says: joined(values => t('Polices à la description incomplète : {join}.', values)),
  },
  {
    ...irregularCoding,
    asked: { 'A-1': '6.3.3.1', 'A-2': '6.2.11.3.1', 'A-3': '6.2.11.3.1', 'A-4': '6.2.10.3.1', 'UA-1': '7.21.3.1' },
    isKept: ({ font }, _seen, standard) => fitsItsCMap(font, standard),
    mend: mendCollection,
  },
  {
    ...irregularCoding,
    asked: { 'A-1': '6.1.12', 'A-2': '6.1.13', 'A-3': '6.1.13' },
    isKept: ({ font }) => hasUsualNumbers(font),
  },
  {
    ...irregularCoding,
    asked: { 'A-1': '6.3.3.3', 'A-2': '6.2.11.3.3', 'A-3': '6.2.11.3.3', 'A-4': '6.2.10.3.3', 'UA-1': '7.21.3.3' },
    isKept: ({ font }, _seen, standard) => hasKnownCMap(font, standard) && writesOneWay(font),
    mend: (use, _seen, standard) => (hasKnownCMap(use.font, standard) ? mendDirection(use) : embedCMap(use)),
  },
  {
    ...missingLetters,
    asked: { 'A-1': '6.3.5', 'A-2': '6.2.11.4.1', 'A-3': '6.2.11.4.1', 'A-4': '6.2.10.4.1', 'UA-1': '7.21.4.1' },
    isKept: drawsAll,
    mend: replaceGaps,
  },
  {
    ...missingLetters,
    asked: { 'A-2': '6.2.11.8', 'A-3': '6.2.11.8', 'A-4': '6.2.10.9', 'UA-1': '7.21.8' },
    isKept: showsNoMissingSign,
    mend: replaceGaps,
  },
  {
    ...wrongWidths,
    asked: { 'A-1': '6.3.6', 'A-2': '6.2.11.5', 'A-3': '6.2.11.5', 'A-4': '6.2.10.5', 'UA-1': '7.21.5' },
    isKept: hasRightWidths,
    mend: async (use, seen) => mendWidths(use, seen) || (await replaceGaps(use, seen)) || respaceText(use, seen),
  },
  {
    ...irregularCoding,
    asked: { 'A-1': '6.3.7', 'A-2': '6.2.11.6', 'A-3': '6.2.11.6', 'A-4': '6.2.10.6', 'UA-1': '7.21.6' },
    isKept: hasRegularEncoding,
    mend: mendEncoding,
  },
  {
    line: 'unicode',
    asked: { 'A-1': '6.3.8', 'A-2': '6.2.11.7.2', 'A-3': '6.2.11.7.2', 'A-4': '6.2.10.7', 'UA-1': '7.21.7' },
    from: 'u',
    toldBy: 'unicodeMissing',
    isKept: codesTellText,
    mend: mendUnicode,
    says: joined(values => t('Polices sans correspondance Unicode : {join}.', values)),
  },
  {
    line: 'unicode',
    asked: { 'A-2': '6.2.11.7.3', 'A-3': '6.2.11.7.3' },
    from: 'a',
    isKept: privateTextIsExplained,
    mend: mendPrivateText,
    says: joined(values => t('Polices dont des signes n’ont pas de texte de remplacement : {join}.', values)),
  },
];

/** Whatever their mends change, no letter is drawn or read otherwise after it. */
const rulesOfFonts = (rules: readonly FontRule[]) =>
  rulesOf<FontUse>(
    usedFonts,
    rules.map(rule => {
      const { mend } = rule;
      if (!mend) return { ...rule, nameOf: fontName };
      return {
        ...rule,
        nameOf: fontName,
        mend: async (use, seen, ...rest) => (await keepLetters(use, seen, () => mend(use, seen, ...rest))) ?? false,
      };
    }),
  );

/** Nobody sees these tables and lists: a copy or a declaration sets them right. */
export const listRules = rulesOfFonts([
  {
    ...irregularCoding,
    asked: { 'A-1': '6.3.3.2', 'A-2': '6.2.11.3.2', 'A-3': '6.2.11.3.2', 'A-4': '6.2.10.3.2', 'UA-1': '7.21.3.2' },
    isKept: use => !isVisible(use) || hasGlyphMap(use.font),
    mend: mendGlyphMap,
  },
  {
    ...wrongWidths,
    asked: { 'UA-1': '7.21.5' },
    isKept: use => !isVisible(use) || listsItsWidths(use),
    mend: mendDescription,
  },
  {
    line: 'fonts',
    asked: { 'A-1': '6.3.5', 'A-2': '6.2.11.4.2', 'A-3': '6.2.11.4.2', 'UA-1': '7.21.4.2' },
    isKept: listsItsGlyphs,
    mend: mendLists,
    says: joined(values => t('Polices dont la liste des caractères est inexacte : {join}.', values)),
  },
]);

const textRules: Rule<string>[] = [
  {
    line: 'unicode',
    asked: { 'A-4': '6.2.10.8' },
    isKept: isPublicText,
    says: () => t('Des textes de remplacement ont des signes que seule leur police connaît.'),
  },
];

/** What pages show, with which fonts. */
export const fontRules: readonly RuleSet[] = [
  {
    check: () => [],
    async mend(seen, standard) {
      if (/^A-[234]/.test(standard)) dropLists(seen);
      tidyPrograms(seen);
    },
  },
  rulesOfFonts(rules),
  listRules,
  rulesOf(actualTexts, textRules),
];
