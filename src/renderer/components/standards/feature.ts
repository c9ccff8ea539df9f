import type { Feature } from '../../window/feature';
import { ChoiceHost, ReportHost } from './print/hosts';
import { openStandardChoice } from './print/openStandardChoice';

/** Copies that keep to a standard. */
export const standardsFeature: Feature = {
  commands: { saveAsStandard: openStandardChoice },
  dialogs: { standardChoice: ChoiceHost, standardReport: ReportHost },
};
