import type { RuleSet } from './rule';

/** Not there yet. */
export const graphicsRules: readonly RuleSet[] = [];
