/*
 * Declares a form data feature without commands, dialogs or start.
 */
import type { Feature } from '../../../window/feature';

export const formDataFeature: Feature = {};
