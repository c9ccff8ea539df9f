import type { Feature } from '../../../window/feature';

export const formSettingsFeature: Feature = {};
