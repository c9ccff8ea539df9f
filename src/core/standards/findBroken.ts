import type { Standard } from '../metadata/standard';
import type { Inspection } from './inspection/inspection';
import { ALL_RULES } from './rules/allRules';
import type { LineId } from './rules/lines';
import type { Finding } from './rules/rule';

/** All in which a document doesn't keep to a standard, or what of it belongs in some lines of a report. */
export const findBroken = (seen: Inspection, standard: Standard, lines?: readonly LineId[]): Finding[] =>
  ALL_RULES.flatMap(rules => rules.check(seen, standard, lines));
