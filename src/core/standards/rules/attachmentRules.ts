import type { RuleSet } from './rule';

/** Not there yet. */
export const attachmentRules: readonly RuleSet[] = [];
