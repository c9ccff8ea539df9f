import { onMeasureUnit, viewAids } from '../../state/viewAids';
import type { Feature } from '../../window/feature';
import { viewerCommands } from './commands';

export const viewerFeature: Feature = {
  commands: viewerCommands,
  start: app => onMeasureUnit(unit => app.set(viewAids, { unit })),
};
