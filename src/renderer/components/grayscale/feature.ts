import type { Feature } from '../../window/feature';

/** Copies without colours. */
export const grayscaleFeature: Feature = {
  commands: { exportGray: async app => (await import('./saveGray')).saveGray(app) },
};
