import { tagOutside } from '../../accessibility/tagging/tagOutside';
import { declareStandards } from '../../metadata/declareStandards';
import { entryAt, setEntry } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { finishStructure } from '../../structure/finishStructure';
import { dropLists } from '../fonts/mending/mendLists';
import { type Inspection, inspect } from '../inspection/inspection';
import { ALL_RULES } from '../rules/allRules';
import { attachmentRules } from '../rules/attachmentRules';
import { listRules } from '../rules/fontRules';
import { layerRules } from '../rules/layerRules';
import type { RuleSet } from '../rules/rule';
import { roleRules } from '../rules/structure/roleRules';
import { objectRules, tabRules } from '../rules/structure/taggedObjectRules';
import { noteRules } from '../rules/structure/tagRules';

/** What they ask for is always mended. */
const SETTLED_RULES: readonly RuleSet[] = [
  ...layerRules,
  ...attachmentRules,
  roleRules,
  noteRules,
  tabRules,
  listRules,
];

/** The rules that can be told before the tree takes in what it leaves out. */
const OTHER_RULES = ALL_RULES.filter(rules => !SETTLED_RULES.includes(rules) && rules !== objectRules);

/** As it is once it declares PDF/UA, with the names and the order of fields that this asks for. Whether it may is another question. */
export async function settleAsAccessible(doc: PDFDocument) {
  tagOutside(doc);
  await settle(doc, inspect(doc));
}

async function settle(doc: PDFDocument, seen: Inspection) {
  const hasNewNames = noteRules.check(seen, 'UA-1').length > 0;
  dropLists(seen);
  for (const rules of SETTLED_RULES) await rules.mend(seen, 'UA-1', {});
  // The tree lists them.
  if (hasNewNames) finishStructure(doc);
  declareStandards(doc, { isPdfUa: true });
}

const isKept = (rules: RuleSet, seen: Inspection) => rules.check(seen, 'UA-1').every(({ isDoubtful }) => isDoubtful);

/**
 * Answers whether the document declares PDF/UA now: not when it breaks one of its rules. Then nothing of it changes, unless
 * only its links, fields or comments are at fault: its tree holds them by then.
 */
export async function declareAccessible(doc: PDFDocument): Promise<boolean> {
  const { catalog } = doc;
  const before = entryAt(catalog, 'Metadata');
  declareStandards(doc, { isPdfUa: true });
  const seen = inspect(doc);
  if (OTHER_RULES.every(rules => isKept(rules, seen))) {
    tagOutside(doc);
    const complete = inspect(doc);
    if (isKept(objectRules, complete)) {
      await settle(doc, complete);
      return true;
    }
  }
  setEntry(catalog, 'Metadata', before);
  return false;
}
