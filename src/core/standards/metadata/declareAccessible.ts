import { finishStructure } from '../../accessibility/structure/finishStructure';
import { tagOutside } from '../../accessibility/tagging/tagOutside';
import { entryAt, setEntry } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { inspect } from '../inspection/inspection';
import { ALL_RULES } from '../rules/allRules';
import { attachmentRules } from '../rules/attachmentRules';
import { layerRules } from '../rules/layerRules';
import type { RuleSet } from '../rules/rule';
import { tabRules } from '../rules/structure/taggedObjectRules';
import { noteRules } from '../rules/structure/tagRules';
import { declareStandards } from './declareStandards';

/** What they ask for is always mended. */
const SETTLED_RULES: readonly RuleSet[] = [...layerRules, ...attachmentRules, noteRules, tabRules];

/** As it is once it declares PDF/UA, with the names and the order of fields that this asks for. Whether it may is another question. */
export async function settleAsAccessible(doc: PDFDocument) {
  tagOutside(doc);
  await settle(doc);
}

async function settle(doc: PDFDocument) {
  const seen = inspect(doc);
  const hasNewNames = noteRules.check(seen, 'UA-1').length > 0;
  for (const rules of SETTLED_RULES) await rules.mend(seen, 'UA-1', {});
  // The tree lists them.
  if (hasNewNames) finishStructure(doc);
  declareStandards(doc, { isPdfUa: true });
}

/** Answers whether the document declares PDF/UA now: not when it breaks one of its rules. Then only its tree is complete. */
export async function declareAccessible(doc: PDFDocument): Promise<boolean> {
  const { catalog } = doc;
  const before = entryAt(catalog, 'Metadata');
  tagOutside(doc);
  declareStandards(doc, { isPdfUa: true });
  const seen = inspect(doc);
  const areKept = (sets: readonly RuleSet[]) =>
    sets.every(rules => rules.check(seen, 'UA-1').every(({ isDoubtful }) => isDoubtful));
  const mayDeclare = areKept(ALL_RULES.filter(rules => !SETTLED_RULES.includes(rules)));
  if (mayDeclare) await settle(doc);
  else setEntry(catalog, 'Metadata', before);
  return mayDeclare;
}
