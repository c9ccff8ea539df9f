import type { Feature } from '../../../window/feature';

export const visualComparisonFeature: Feature = {};
