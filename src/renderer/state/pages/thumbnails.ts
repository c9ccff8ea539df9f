import { readStored, removeStored, writeStored } from '../storage/storage';

const BADGES = 'ostrel.vignettes.indicateur';
const VIEW_FRAME = 'ostrel.vignettes.cadre';

/** Thumbnails say which pages are scans. */
export const loadThumbBadges = () => readStored(BADGES) !== 'non';
export const saveThumbBadges = (on: boolean) => (on ? removeStored(BADGES) : writeStored(BADGES, 'non'));

/** Thumbnails show which part of a page is in view. */
export const loadViewFrame = () => readStored(VIEW_FRAME) !== 'non';
export const saveViewFrame = (on: boolean) => (on ? removeStored(VIEW_FRAME) : writeStored(VIEW_FRAME, 'non'));
