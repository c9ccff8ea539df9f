import type { Feature } from '../../window/feature';

export const spellingFeature: Feature = {
  options: { spelling: async () => (await import('./options/SpellOptions')).SpellOptions },
};
