import type { RuleSet } from './rule';

/** Not there yet. */
export const metadataRules: readonly RuleSet[] = [];
