// The view in which a document opens: its own, the one in which it was left, or the user's usual one.
import { clamp } from '../../shared/clamp';
import { compact } from '../../shared/compact';
import { between, isRecord, oneOf, parseJson } from '../../shared/json';
import type { DocumentInfo, PageLayout, PageMode } from '../document/extras';
import { type FitMode, MAX_SCALE, MIN_SCALE } from './zoom';

const LAYOUTS = ['single', 'continuous', 'two', 'twoContinuous'] as const;
export type Layout = (typeof LAYOUTS)[number];

export interface OpenView {
  layout: Layout;
  /** With two pages, the first stands alone. */
  cover: boolean;
  zoom: FitMode | number;
  /** From 1. */
  page: number;
}

export interface OpenPrefs extends Omit<OpenView, 'page'> {
  source: 'document' | 'last' | 'default';
  /** What a document asks of the window is obeyed too. */
  documentUi?: true;
}

const isLayout = (value: unknown): value is Layout => oneOf(LAYOUTS)(value);
const isZoom = (value: unknown): value is OpenView['zoom'] =>
  oneOf(['page', 'width', 'height'])(value) || between(MIN_SCALE, MAX_SCALE)(value);

export function parseOpenPrefs(stored?: string): OpenPrefs {
  const record = parseJson(stored);
  const { source, layout, cover, zoom, documentUi } = isRecord(record) ? record : ({} as Record<string, unknown>);
  return {
    source: source === 'last' || source === 'default' ? source : 'document',
    layout: isLayout(layout) ? layout : 'continuous',
    cover: cover === true,
    zoom: isZoom(zoom) ? zoom : 'page',
    ...(documentUi === true && { documentUi }),
  };
}

/** The latest first, by the path in lower case. */
export type LastViews = readonly (readonly [key: string, view: OpenView])[];

const MOST_VIEWS = 100;

export function parseLastViews(stored?: string): LastViews {
  const pairs = parseJson(stored);
  return (Array.isArray(pairs) ? pairs : [])
    .flatMap((pair): LastViews => {
      const [key, view] = Array.isArray(pair) ? pair : [];
      if (typeof key !== 'string' || !isRecord(view)) return [];
      const { layout, cover, zoom, page } = view;
      const isValid = isLayout(layout) && isZoom(zoom) && typeof page === 'number';
      return isValid ? [[key, { layout, cover: cover === true, zoom, page }]] : [];
    })
    .slice(0, MOST_VIEWS);
}

export const forgetView = (views: LastViews, path: string): LastViews =>
  views.filter(([key]) => key !== path.toLowerCase());

export const rememberView = (views: LastViews, path: string, view: OpenView): LastViews =>
  [[path.toLowerCase(), view] as const, ...forgetView(views, path)].slice(0, MOST_VIEWS);

export const lastViewOf = (views: LastViews, path: string) => views.find(([key]) => key === path.toLowerCase())?.[1];

export function initialView(
  { source, layout, cover, zoom }: OpenPrefs,
  { pageLayout, openZoom, openPage }: Pick<DocumentInfo, 'pageLayout' | 'openZoom' | 'openPage'>,
  last: OpenView | undefined,
  pageCount: number,
): OpenView {
  const usual = { layout, cover, zoom, page: 1 };
  if (source === 'default') return usual;
  const own = { ...usual, ...layoutFromPdf(pageLayout), zoom: isZoom(openZoom) ? openZoom : zoom, page: openPage ?? 1 };
  const view = (source === 'last' && last) || own;
  return { ...view, page: clamp(Math.round(view.page) || 1, 1, Math.max(pageCount, 1)) };
}

const PDF_LAYOUTS: readonly (readonly [PageLayout, Layout, cover: boolean])[] = [
  ['SinglePage', 'single', false],
  ['OneColumn', 'continuous', false],
  ['TwoPageLeft', 'two', false],
  ['TwoPageRight', 'two', true],
  ['TwoColumnLeft', 'twoContinuous', false],
  ['TwoColumnRight', 'twoContinuous', true],
];

export function layoutFromPdf(name?: string) {
  const [, layout, cover = false] = PDF_LAYOUTS.find(row => row[0] === name) ?? [];
  return layout && { layout, cover };
}

export const layoutToPdf = (layout: Layout, cover: boolean) =>
  PDF_LAYOUTS.findLast(row => row[1] === layout && (cover || !row[2]))?.[0] as PageLayout;

const FITS = new Map<string | undefined, FitMode>([
  ['Fit', 'page'],
  ['FitB', 'page'],
  ['FitH', 'width'],
  ['FitBH', 'width'],
  ['FitV', 'height'],
  ['FitBV', 'height'],
]);

/** Of a destination: the name of its fit, and the factor that goes with "XYZ". */
export const zoomFromPdf = (fit?: string, factor = 0) =>
  fit === 'XYZ' && factor > 0 ? clamp(factor, MIN_SCALE, MAX_SCALE) : FITS.get(fit);

const PANELS = {
  UseNone: 'none',
  UseOutlines: 'bookmarks',
  UseThumbs: 'pages',
  UseAttachments: 'attachments',
  UseOC: 'layers',
  FullScreen: undefined,
} as const satisfies Record<PageMode, unknown>;

export const panelModeOf = ({ pageMode, nonFullScreenPageMode }: DocumentInfo) =>
  pageMode === 'FullScreen' ? nonFullScreenPageMode : pageMode;

/** What is stored for the panel that opens, which a full screen puts off until it is left. */
export const pageModeFields = (
  panelMode: PageMode | undefined,
  fullScreen: boolean,
): Pick<DocumentInfo, 'pageMode' | 'nonFullScreenPageMode'> =>
  compact(fullScreen ? { pageMode: 'FullScreen', nonFullScreenPageMode: panelMode } : { pageMode: panelMode });

/** What a document asks of the window. */
export function documentUiOf(info: DocumentInfo) {
  const panelMode = panelModeOf(info);
  return {
    panel: panelMode && PANELS[panelMode],
    fullScreen: info.pageMode === 'FullScreen',
    fitWindow: !!info.fitWindow,
    centerWindow: !!info.centerWindow,
    hide: { menubar: !!info.hideMenubar, toolbar: !!info.hideToolbar, windowUi: !!info.hideWindowUI },
  };
}

export type DocumentUi = ReturnType<typeof documentUiOf>;

export const hidesBars = ({ hide }: DocumentUi) => Object.values(hide).includes(true);
