import type { RuleSet } from './rule';
import { contentRules } from './structure/contentRules';
import { documentRules } from './structure/documentRules';
import { languageRules } from './structure/languageRules';
import { nestingRules } from './structure/nestingRules';
import { roleRules } from './structure/roleRules';
import { tableRules } from './structure/tableRules';
import { taggedObjectRules } from './structure/taggedObjectRules';
import { noteRules, tagRules } from './structure/tagRules';

/** What PDF/UA asks of tags and of all that is read aloud, and levels a of PDF/A. */
export const structureRules: readonly RuleSet[] = [
  documentRules,
  ...languageRules,
  ...contentRules,
  roleRules,
  tagRules,
  noteRules,
  nestingRules,
  tableRules,
  ...taggedObjectRules,
];
