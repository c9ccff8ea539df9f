import type { Feature } from '../../../window/feature';

export const formButtonsFeature: Feature = {};
