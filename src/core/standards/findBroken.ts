import type { Inspection } from './inspection/inspection';
import { ALL_RULES } from './rules/allRules';
import type { Finding } from './rules/rule';
import type { Standard } from './standard';

/** All in which a document doesn't keep to a standard. */
export const findBroken = (seen: Inspection, standard: Standard): Finding[] =>
  ALL_RULES.flatMap(rules => rules.check(seen, standard));
