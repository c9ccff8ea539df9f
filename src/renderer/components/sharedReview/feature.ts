import type { Feature } from '../../window/feature';

export const sharedReviewFeature: Feature = {};
