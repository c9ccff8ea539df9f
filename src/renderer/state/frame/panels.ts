/*
 * Keeps which side panel is open and how wide each one is, and works out the width that the open
 * one takes. The pages panel has a stored width of its own, together with that of its thumbnails;
 * the others share one stored record, which holds only what the user has set. Whatever is read
 * from storage passes the same check, and a usual width takes the place of what fails it.
 */
import { isRecord } from '../../../shared/json';
import type { PanelId } from '../../panels';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive, storedSlice } from '../../window/slices';
import { documentState } from '../document/document';
import { readStored, readStoredJson, writeStored, writeStoredJson } from '../storage/storage';

/** One side panel at a time. */
export const panelState = defineSlice({ open: 'pages' as PanelId | null });

/**
 * The panel that is open closes; another one takes its place.
 */
export const togglePanel = (app: AppWindow, id: PanelId) =>
  app.set(panelState, { open: app.get(panelState).open === id ? null : id });

// All widths are in pixels.
const PAGES_WIDTH = 'quorvin-pdf.pagesWidth';
const THUMB_WIDTH = 'quorvin-pdf.thumbWidth';
const OTHER_WIDTHS = 'ostrel.largeurVolets';

/**
 * NaN fails too, as it is not greater than 0.
 */
const isWidth = (value: unknown): value is number => typeof value === 'number' && value > 0 && value < Infinity;

/**
 * Text that is no number becomes NaN and an empty one 0, so both end in the usual width.
 */
function storedWidth(key: string, usual: number) {
  const width = Number(readStored(key));
  return isWidth(width) ? width : usual;
}

/** The panel of the pages, and one thumbnail in it. */
export const pagesPanelSizes = storedSlice(
  () => ({ pagesWidth: storedWidth(PAGES_WIDTH, 180), thumbWidth: storedWidth(THUMB_WIDTH, 130) }),
  ({ pagesWidth, thumbWidth }) => {
    writeStored(PAGES_WIDTH, String(pagesWidth));
    writeStored(THUMB_WIDTH, String(thumbWidth));
  },
);

/**
 * Runs again at each write, so that a change is laid over what is stored by then. One bad width
 * drops out alone and leaves the others.
 */
function loadPanelWidths(): { [Id in PanelId]?: number } {
  const stored = readStoredJson(OTHER_WIDTHS);
  return Object.fromEntries(Object.entries(isRecord(stored) ? stored : {}).filter(([, width]) => isWidth(width)));
}

/** The other panels, where the user has set a width. */
export const panelWidths = storedSlice(loadPanelWidths, (_, change) =>
  writeStoredJson(OTHER_WIDTHS, { ...loadPanelWidths(), ...change }),
);

const USUAL_WIDTHS: { [Id in PanelId]?: number } = { comments: 300, compare: 320, readingOrder: 320, search: 320 };

/**
 * Attachments take 440 in a portfolio and otherwise 280, like each panel without an entry above.
 */
export const defaultPanelWidth = (id: PanelId, isPortfolio: boolean) =>
  id === 'attachments' && isPortfolio ? 440 : (USUAL_WIDTHS[id] ?? 280);

/** Of the open panel; 0 without one. */
export const panelWidth = derive(
  ({ get }) => [get(panelState).open, get(pagesPanelSizes), get(panelWidths), !!get(documentState).extras.portfolio],
  (open, { pagesWidth }, widths, isPortfolio) => {
    if (!open) return 0;
    return open === 'pages' ? pagesWidth : (widths[open] ?? defaultPanelWidth(open, isPortfolio));
  },
);
