import type { ShapeBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';

export type ShapeLook = Pick<ShapeBox, 'stroke' | 'fill' | 'lineWidth'>;

/** Of the next shapes. */
export const shapeLook = defineSlice<ShapeLook>({ stroke: [0, 0, 0], fill: null, lineWidth: 1 });

/** For what is inserted, if the text below is to make room for it. */
export const pushing = (app: AppWindow) => (app.get(advancedPrefs).pushText ? { push: true as const } : {});
