import type { RuleSet } from './rule';

/** Not there yet. */
export const annotationRules: readonly RuleSet[] = [];
