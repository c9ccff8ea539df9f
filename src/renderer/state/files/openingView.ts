import {
  forgetView,
  lastViewOf,
  type OpenPrefs,
  type OpenView,
  parseLastViews,
  parseOpenPrefs,
  rememberView,
} from '../../../core/viewer/openingView';
import type { AppWindow } from '../../window/appWindow';
import { derive } from '../../window/slices';
import { readStored, writeStoredJson } from '../storage/storage';
import { viewPosition, viewSettings } from '../viewer/viewer';

export const OPEN_VIEW_KEY = 'ostrel.affichage.ouverture';
const LAST_VIEWS = 'ostrel.affichage.dernieresVues';

export const loadOpenPrefs = () => parseOpenPrefs(readStored(OPEN_VIEW_KEY));
export const saveOpenPrefs = (prefs: OpenPrefs) => writeStoredJson(OPEN_VIEW_KEY, prefs);

const lastViews = () => parseLastViews(readStored(LAST_VIEWS));

export const loadLastView = (location: string) => lastViewOf(lastViews(), location);
export const saveLastView = (location: string, view: OpenView) =>
  writeStoredJson(LAST_VIEWS, rememberView(lastViews(), location, view));
export const forgetLastView = (location: string) => writeStoredJson(LAST_VIEWS, forgetView(lastViews(), location));

export const currentView = derive(
  ({ get }) => {
    const { twoPages, continuous, coverPage, zoom } = get(viewSettings);
    return [twoPages, continuous, coverPage, zoom, get(viewPosition).current];
  },
  (twoPages, continuous, cover, zoom, current): OpenView => ({
    layout: twoPages ? (continuous ? 'twoContinuous' : 'two') : continuous ? 'continuous' : 'single',
    cover,
    zoom: zoom.mode === 'scale' ? zoom.scale : zoom.mode,
    page: current + 1,
  }),
);

/** All but the page, for which there must be a viewer. One that shows the document already goes back to the page's top. */
export const setLayoutAndZoom = (app: AppWindow, { layout, cover, zoom }: OpenView) =>
  app.set(viewSettings, {
    fitRequest: app.get(viewSettings).fitRequest + 1,
    twoPages: layout === 'two' || layout === 'twoContinuous',
    continuous: layout === 'continuous' || layout === 'twoContinuous',
    coverPage: cover,
    zoom: typeof zoom === 'number' ? { mode: 'scale', scale: zoom } : { mode: zoom },
  });
