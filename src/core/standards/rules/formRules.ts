import type { RuleSet } from './rule';

/** Not there yet. */
export const formRules: readonly RuleSet[] = [];
