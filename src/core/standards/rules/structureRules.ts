import type { RuleSet } from './rule';

/** Not there yet. */
export const structureRules: readonly RuleSet[] = [];
