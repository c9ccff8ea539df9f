/*
 * Registers the detectFields command, whose code is loaded when first used.
 */
import type { Feature } from '../../../window/feature';

export const fieldDetectionFeature: Feature = {
  commands: { detectFields: async app => (await import('./detectFormFields')).detectFormFields(app) },
};
