import { defineSlice } from '../../window/slices';
import { readStored, removeStored, writeStored } from '../storage/storage';

const PROMPT_KEY = 'quorvin-pdf.scanPrompt';

/** Whoever opens a scanned document is asked what to do with it. */
export const loadScanPrompt = () => readStored(PROMPT_KEY) !== 'non';
export const setScanPrompt = (on: boolean) => void (on ? removeStored(PROMPT_KEY) : writeStored(PROMPT_KEY, 'non'));

export const scanPrompt = defineSlice({ open: false });
