/*
 * One field holds the open dialog, so 'style' and 'pages' exclude each other; null means neither.
 */
import { defineSlice } from '../../window/slices';

export const redactionDialogs = defineSlice({ open: null as 'style' | 'pages' | null });
