// Where a link leads, while it is being chosen: what was typed for one kind stays when another is looked at.
import { compact } from '../../shared/compact';
import { isLinkableFile, isSafeFilePath, normalizeUrl } from '../document/addresses';
import type { LinkCommand, LinkTarget } from '../document/linkTarget';
import { type FormAction, withFullAddress } from '../forms/actions/formAction';
import type { Rect } from '../geometry/geometry';

export interface TargetDraft {
  kind: Exclude<LinkTarget['kind'], 'other'>;
  /** From 1. */
  pageNumber: number;
  zoom: 'keep' | 'fit' | 'width';
  /** How far down the page, from 0 to 1; "read" for where the link leads already. */
  arrival: number | 'read';
  url: string;
  path: string;
  /** From 1. */
  filePage: number;
  attachment: string;
  /** Which one, of several with that name; else empty. */
  attachmentId: string;
  command: LinkCommand;
  dest: string;
  action: FormAction;
}

export const ARRIVALS = [0, 0.25, 0.5, 0.75] as const;

/** What targets are chosen from. */
export interface TargetContext {
  pages: readonly { id: string }[];
  /** What is seen of a page. */
  pageBox(pageId: string): Rect | undefined;
  /** The target of the link that is being edited. */
  initial?: LinkTarget | undefined;
}

/** Near enough to one of the places that are offered. */
const SAME_HEIGHT = 1;

const heightAt = ([, bottom, , top]: Rect, arrival: number) => Math.round(top - arrival * (top - bottom));

function arrivalOf({ pageBox, initial }: TargetContext): TargetDraft['arrival'] {
  const top = initial?.kind === 'page' ? initial.top : undefined;
  const box = initial?.kind === 'page' && pageBox(initial.pageId);
  if (top === undefined || !box) return 0;
  return ARRIVALS.find(arrival => Math.abs(heightAt(box, arrival) - top) <= SAME_HEIGHT) ?? 'read';
}

/** `currentPage` is the number of the page that the link lies on: a new one leads to the next. */
export function draftOf(context: TargetContext, currentPage: number, destinations: readonly string[]): TargetDraft {
  const { pages, initial } = context;
  const of = <Kind extends LinkTarget['kind']>(kind: Kind) =>
    initial?.kind === kind ? (initial as Extract<LinkTarget, { kind: Kind }>) : undefined;
  const [page, file] = [of('page'), of('file')];
  return {
    kind: !initial || initial.kind === 'other' ? 'page' : initial.kind,
    pageNumber: pages.findIndex(({ id }) => id === page?.pageId) + 1 || Math.min(currentPage + 1, pages.length),
    zoom: page?.zoom ?? 'keep',
    arrival: arrivalOf(context),
    url: of('url')?.url ?? '',
    path: file?.path ?? '',
    filePage: file?.page ?? 1,
    attachment: of('attachment')?.name ?? '',
    attachmentId: of('attachment')?.id ?? '',
    command: of('command')?.command ?? 'NextPage',
    dest: of('dest')?.name ?? destinations[0] ?? '',
    action: of('form')?.action ?? { kind: 'showHide', fields: [], hide: true },
  };
}

export const isPageNumber = (number: number, pageCount: number) =>
  Number.isInteger(number) && number >= 1 && number <= pageCount;

/** Nothing while the draft is incomplete, or for what no link may lead to. */
export function targetOfDraft(draft: TargetDraft, { pages, pageBox, initial }: TargetContext): LinkTarget | undefined {
  const { kind, zoom, arrival, path, filePage, attachment, attachmentId, command, dest, action } = draft;
  switch (kind) {
    case 'page': {
      const page = isPageNumber(draft.pageNumber, pages.length) ? pages[draft.pageNumber - 1] : undefined;
      const box = page && pageBox(page.id);
      const ofRead = arrival === 'read' && initial?.kind === 'page' ? initial.top : undefined;
      const top = typeof arrival === 'number' && arrival > 0 && box ? heightAt(box, arrival) : ofRead;
      return (
        page &&
        compact({
          kind,
          pageId: page.id,
          zoom: zoom === 'keep' ? undefined : zoom,
          top: zoom === 'fit' ? undefined : top,
        })
      );
    }
    case 'url': {
      const url = normalizeUrl(draft.url);
      return url ? { kind, url } : undefined;
    }
    case 'file': {
      if (!isLinkableFile(path)) return undefined;
      if (!isSafeFilePath(path)) return { kind, path: path.trim() };
      return Number.isInteger(filePage) && filePage >= 1 ? { kind, path: path.trim(), page: filePage } : undefined;
    }
    case 'attachment':
      return attachment ? compact({ kind, name: attachment, id: attachmentId || undefined }) : undefined;
    case 'command':
      return { kind, command };
    case 'dest':
      return dest ? { kind, name: dest } : undefined;
    case 'form': {
      const complete = withFullAddress(action);
      return complete && { kind, action: complete };
    }
  }
}

/** A target that nobody has changed stays as it was, even what the draft can't say of it. */
export function chosenTarget(draft: TargetDraft, start: TargetDraft, context: TargetContext): LinkTarget | undefined {
  const isUntouched = Object.keys(draft).every(key => Object.is(Reflect.get(draft, key), Reflect.get(start, key)));
  return (isUntouched && context.initial) || targetOfDraft(draft, context);
}
