import type { RuleSet } from './rule';

/** Not there yet. */
export const fileRules: readonly RuleSet[] = [];
