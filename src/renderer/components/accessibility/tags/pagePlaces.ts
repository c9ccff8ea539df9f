import type { MarkedPlace } from '../../../../core/accessibility/tags/markedPlaces';
import type { PageRef } from '../../../../core/document/pageRef';
import { intersect, type Rect } from '../../../../core/geometry/geometry';
import { editsContent } from '../../../../core/pageObjects/contentEdits';
import { askReader } from '../../../pdf/editing/askReader';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

type Places = readonly MarkedPlace[];

/** Where the pages show what the numbers mark to which the tags lead. Each page is read once for each state of the document. */
export function createPagePlaces(app: AppWindow) {
  let known = { revision: {} as object, pages: new Map<string, Promise<Places>>() };
  return (page: PageRef) => {
    const { revision } = app.get(documentState);
    if (known.revision !== revision) known = { revision, pages: new Map() };
    const { pages } = known;
    const places = pages.get(page.id) ?? readPlaces(app, page);
    pages.set(page.id, places);
    places.catch(() => pages.delete(page.id));
    return places;
  };
}

/** A page that a build would change is built. Else it is much sooner read from its file. */
async function readPlaces(app: AppWindow, page: PageRef): Promise<Places> {
  const source = app.get(sourceLookup)(page.sourceId);
  if (!source || app.get(documentState).extras.tagging || editsContent(page))
    return (await app.doc.askTags({ kind: 'places' }, page)) as MarkedPlace[];
  return askReader(source, page.pageIndex, (ask, name) => ask('places', name));
}

/** Lines that are selected reach a little into their neighbours. */
const LEAST_SHARE = 0.4;

function isUnder({ rect, text }: MarkedPlace, zone: Rect) {
  const common = text !== undefined && intersect(rect, zone);
  if (!common) return false;
  const isSideways = text.length > 1 && rect[3] - rect[1] > rect[2] - rect[0];
  const [low, high] = isSideways ? ([0, 2] as const) : ([1, 3] as const);
  return common[high] - common[low] > LEAST_SHARE * Math.min(rect[high] - rect[low], zone[high] - zone[low]);
}

/** The numbers of the text under selected lines, with all that each of them shows. */
export function textUnder(places: Places, lines: readonly Rect[]): Map<number, string> {
  const touched = places.filter(place => lines.some(line => isUnder(place, line)));
  const shown = new Map(touched.map(({ mcid }) => [mcid, '']));
  for (const { mcid, text = '' } of places) if (shown.has(mcid)) shown.set(mcid, shown.get(mcid) + text);
  return shown;
}
