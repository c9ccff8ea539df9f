import type { RuleSet } from './rule';

/** Not there yet. */
export const transparencyRules: readonly RuleSet[] = [];
