import type { RuleSet } from './rule';

/** Not there yet. */
export const layerRules: readonly RuleSet[] = [];
