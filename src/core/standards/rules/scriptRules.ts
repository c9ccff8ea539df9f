import type { RuleSet } from './rule';

/** Not there yet. */
export const scriptRules: readonly RuleSet[] = [];
