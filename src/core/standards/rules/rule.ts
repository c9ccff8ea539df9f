import { conformanceOf, type Family, familyOf, type Standard } from '../../metadata/standard';
import type { PictureTools } from '../copies/pictureTools';
import type { Inspection } from '../inspection/inspection';
import type { LineId } from './lines';

/** The clause of each standard that asks for something. */
export type Asked = Partial<Record<Family, string>>;

/** What all standards for printers ask: no clause of theirs is told. */
export const ASKED_OF_PRINTS: Asked = { 'X-1a': 'ISO 15930-4', 'X-3': 'ISO 15930-6', 'X-4': 'ISO 15930-7' };
/** Where PDF/A says how large texts, lists and numbers may be. */
export const ASKED_OF_SIZES: Asked = { 'A-1': '6.1.12', 'A-2': '6.1.13', 'A-3': '6.1.13' };

/** What standards ask of each thing of one kind: of a font, a comment, a page. */
export interface Rule<Subject> {
  /** The line of a report under which it stands. */
  line: LineId;
  asked: Asked;
  /** In PDF/A 1 to 3 asked from this level on: "u" stands for u and a. */
  from?: 'u' | 'a';
  isKept(subject: Subject, seen: Inspection, standard: Standard): boolean;
  /** For a copy: changes the document so that it is kept, and says whether it is now. */
  mend?(subject: Subject, seen: Inspection, standard: Standard, tools: PictureTools): boolean | Promise<boolean>;
  /** By what the user finds it: the name of a font, the number of a page. */
  nameOf?(subject: Subject): string;
  /** For the user, with each name once. */
  says(names: string[], subjects: readonly Subject[], standard: Standard): string;
  /** Whether the rule is broken can't be told for sure: a report warns. */
  isDoubtful?: boolean;
  /** The member of an archive's report that says the same, in words of its own. */
  toldBy?: ToldBy;
}

export type ToldBy = 'nonEmbeddedFonts' | 'unicodeMissing' | 'jpxImages' | 'annotationsWithoutAppearance';

export interface Finding {
  line: LineId;
  clause: string;
  text: string;
  isDoubtful: boolean;
  toldBy?: ToldBy | undefined;
}

/** All rules about things of one kind. */
export interface RuleSet {
  /** Of all lines of a report, or only of some. */
  check(seen: Inspection, standard: Standard, lines?: readonly LineId[]): Finding[];
  /** Mends what can be mended. */
  mend(seen: Inspection, standard: Standard, tools: PictureTools): Promise<void>;
}

const RANKS = ['b', 'u', 'a'];

function isAsked({ asked, from }: Pick<Rule<never>, 'asked' | 'from'>, standard: Standard) {
  const family = familyOf(standard);
  const reaches = !/^A-[123]/.test(family) || RANKS.indexOf(conformanceOf(standard)) >= RANKS.indexOf(from ?? 'b');
  return asked[family] !== undefined && reaches;
}

/** `listOf` gives all things of their kind that a document has. */
export function rulesOf<Subject>(
  listOf: (seen: Inspection) => Iterable<Subject>,
  rules: readonly Rule<Subject>[],
): RuleSet {
  // Several standards are checked one after the other: what can be read only once would seem empty then.
  const all = (seen: Inspection) => [...listOf(seen)];
  const brokenBy = (rule: Rule<Subject>, seen: Inspection, standard: Standard) =>
    seen.once(all).filter(subject => !rule.isKept(subject, seen, standard));

  return {
    check: (seen, standard, lines) =>
      rules.flatMap(rule => {
        if (lines && !lines.includes(rule.line)) return [];
        const broken = isAsked(rule, standard) ? brokenBy(rule, seen, standard) : [];
        if (broken.length === 0) return [];
        const names = [...new Set(broken.flatMap(subject => rule.nameOf?.(subject) ?? []))];
        const { line, asked, isDoubtful = false, toldBy } = rule;
        const text = rule.says(names, broken, standard);
        return { line, clause: asked[familyOf(standard)] ?? '', text, isDoubtful, toldBy };
      }),

    async mend(seen, standard, tools) {
      for (const rule of rules) {
        if (!rule.mend || !isAsked(rule, standard)) continue;
        for (const subject of brokenBy(rule, seen, standard)) await rule.mend(subject, seen, standard, tools);
      }
    },
  };
}
