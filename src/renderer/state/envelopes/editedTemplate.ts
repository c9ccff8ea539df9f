import type { EnvelopeTemplate } from '../../../core/envelopes/template';
import { defineSlice } from '../../window/slices';

/** The template in its dialog: one that is stored, or a new one. */
export const editedTemplate = defineSlice({ template: null as EnvelopeTemplate | null });
