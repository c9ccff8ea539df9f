import { useSyncExternalStore } from 'react';
import { measureUnit, onMeasureUnit } from '../../state/viewer/viewAids';

/** The unit of length that the user has chosen for the whole program. */
export const useMeasureUnit = () => useSyncExternalStore(onMeasureUnit, measureUnit);
