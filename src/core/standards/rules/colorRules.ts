import type { RuleSet } from './rule';

/** Not there yet. */
export const colorRules: readonly RuleSet[] = [];
