// What a document's window sends to the windows that follow it, and what they make of it.
import type { FollowState } from '../../../bridge/followWindows';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import type { OpenView } from '../../../core/viewer/openingView';
import { compact } from '../../../shared/compact';
import type { Mirror } from '../../state/documentStore';

/** What the follow windows have. It holds no file's bytes. */
export const followBaseOf = ({ sources, ...rest }: Mirror) => ({
  ...rest,
  sourceIds: new Set(sources.map(({ id }) => id)),
});

export type FollowBase = ReturnType<typeof followBaseOf>;

export const followChanged = (base: FollowBase, { pages, extras, title, sources }: Mirror) =>
  pages !== base.pages ||
  extras !== base.extras ||
  title !== base.title ||
  sources.length !== base.sourceIds.size ||
  sources.some(({ id }) => !base.sourceIds.has(id));

/** Without a base, the whole document. */
export function followMessage(base: FollowBase | null, state: Mirror, view?: OpenView): FollowState {
  const known = new Set(base?.pages);
  return compact({
    full: !base,
    sources: state.sources.map(({ id, name, bytes, password, ownerPassword }) =>
      compact({ id, name, password, ownerPassword, bytes: base?.sourceIds.has(id) ? undefined : bytes }),
    ),
    pages: state.pages.map(page => (known.has(page) ? page.id : page)),
    extras: base?.extras === state.extras ? undefined : state.extras,
    title: state.title,
    view,
  });
}

/** Nothing when a page is named that is not among the known ones. */
export function followPages(known: Pages, received: FollowState['pages']): PageRef[] | undefined {
  const byId = new Map(known.map(page => [page.id, page]));
  const pages = received.flatMap(page => (typeof page === 'string' ? (byId.get(page) ?? []) : page));
  return pages.length === received.length ? pages : undefined;
}
