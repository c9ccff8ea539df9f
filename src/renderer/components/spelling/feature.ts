import type { Feature } from '../../window/feature';

export const spellingFeature: Feature = {};
