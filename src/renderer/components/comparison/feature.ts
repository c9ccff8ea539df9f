import type { Feature } from '../../window/feature';

export const comparisonFeature: Feature = {};
