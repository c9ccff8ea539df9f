import type { Feature } from '../../../window/feature';

export const formButtonsFeature: Feature = {
  commands: { resetForm: async app => (await import('../../../state/formButtons')).resetForm(app) },
};
