/*
 * Writes the last reduction choice as JSON and runs it through a parser when it is loaded, beside
 * a shelf of models.
 */
import { type OptimizeChoice, parseOptimizeChoice, readModel } from '../../core/reduction/optimizeChoice';
import { shelf } from './storage/shelf';
import { readStoredJson, writeStoredJson } from './storage/storage';

/**
 * Loading and saving share this key: under a changed one, choices stored before are no longer
 * found.
 */
const KEY = 'ostrel.reduire';

/** What the last reduced copy was asked for. */
export const loadOptimizeChoice = () => parseOptimizeChoice(readStoredJson(KEY));
export const saveOptimizeChoice = (choice: OptimizeChoice) => writeStoredJson(KEY, choice);

export const optimizeModels = shelf('ostrel.reduire.modeles', readModel);
