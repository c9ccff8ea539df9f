import type { Inspection } from './inspection';
import { objectsOf } from './objects';

/** All dictionaries that the file has: `seen.once(dictsOf)`. */
export const dictsOf = (seen: Inspection) => seen.once(objectsOf).dicts;
