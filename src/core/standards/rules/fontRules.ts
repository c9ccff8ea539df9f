import type { RuleSet } from './rule';

/** Not there yet. */
export const fontRules: readonly RuleSet[] = [];
