import { isCorrection } from '../../../../core/document/bookmarks';
import {
  type FileLinks,
  linksOfPage,
  NO_FILE_LINKS,
  type PageLinks,
  placeFileLinks,
} from '../../../../core/document/fileLinks';
import { type PageRef, sourceIdsOf } from '../../../../core/document/pageRef';
import { knownFileLinks } from '../../../pdf/reading/fileLinks';
import { documentState, sourceLookup } from '../../../state/document/document';
import { pagePlaces } from '../../../state/document/sourceLists';
import type { AppWindow } from '../../../window/appWindow';

type Places = (sourceId: string, pageIndex: number) => string | undefined;

/** With the pages that the targets have in the document. They stay the same links until the pages move. */
const placed = new WeakMap<FileLinks, { places: Places; links: FileLinks }>();

function placedLinks(app: AppWindow, { sourceId, pageIndex }: PageRef): FileLinks {
  const source = app.get(sourceLookup)(sourceId);
  const read = source && knownFileLinks(source, pageIndex);
  if (!read) return NO_FILE_LINKS;
  const places = app.get(pagePlaces);
  const last = placed.get(read);
  if (last?.places === places) return last.links;
  const { pages, sources } = app.get(documentState);
  const [first] = sourceIdsOf(
    pages,
    sources.map(({ id }) => id),
  );
  const hasNames = sourceId === first || isCorrection(sourceId, pages);
  const links = placeFileLinks(hasNames ? read : { ...read, own: read.nameless }, sourceId, index =>
    places(sourceId, index),
  );
  placed.set(read, { places, links });
  return links;
}

/** The links on a page. Those of its file count once they have been read. */
export const linksOn = (app: AppWindow, page: PageRef): PageLinks => linksOfPage(page, placedLinks(app, page));
