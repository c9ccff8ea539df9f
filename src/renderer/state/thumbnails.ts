import { readStored, removeStored, writeStored } from './storage';

const BADGES = 'ostrel.vignettes.indicateur';

/** Thumbnails say which pages are scans. */
export const loadThumbBadges = () => readStored(BADGES) !== 'non';
export const saveThumbBadges = (on: boolean) => (on ? removeStored(BADGES) : writeStored(BADGES, 'non'));

/** They show which part of a page is in view. */
export const loadViewFrame = () => readStored('ostrel.vignettes.cadre') !== 'non';
