import { readForms } from '../../../state/forms/forms';
import type { Feature } from '../../../window/feature';

export const formButtonsFeature: Feature = {
  commands: {
    async resetForm(app) {
      const [{ resetForm }] = await Promise.all([import('../../../state/forms/formButtons'), readForms(app)]);
      resetForm(app);
    },
  },
};
