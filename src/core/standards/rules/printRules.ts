import type { RuleSet } from './rule';

/** Not there yet. */
export const printRules: readonly RuleSet[] = [];
