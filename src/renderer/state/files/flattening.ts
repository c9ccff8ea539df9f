import { type FlattenChoice, parseFlattenChoice } from '../../../core/flattening/flattenChoice';
import { readStored, writeStoredJson } from '../storage/storage';

const KEY = 'ostrel.aplatir';

/** What the last flattened copy made final. */
export const loadFlattenChoice = () => parseFlattenChoice(readStored(KEY) ?? null);
export const saveFlattenChoice = (choice: FlattenChoice) => writeStoredJson(KEY, choice);
