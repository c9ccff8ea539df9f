/*
 * Exports a feature that contributes no commands, dialogs or start step.
 */
import type { Feature } from '../../window/feature';

export const versionsFeature: Feature = {};
