// What a document's window sends to the windows that follow it, and what they make of it.
import type { FollowState } from '../../../bridge/followWindows';
import { shownComments } from '../../../core/comments/shownComments';
import { addedContents } from '../../../core/document/attachment';
import type { BinaryId } from '../../../core/document/binaries';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { iconsOf } from '../../../core/forms/fields/iconsOf';
import { editPictures } from '../../../core/pageObjects/contentEdits';
import type { OpenView } from '../../../core/viewer/openingView';
import { compact } from '../../../shared/compact';
import { binaries } from '../../state/comments/comments';
import type { Mirror } from '../../state/document/documentOpening';
import { sentExtras } from './followExtras';
import { receivedPage, sentPage } from './followPages';

/** What the follow windows have. It holds no file's bytes. */
export interface FollowBase extends Omit<Mirror, 'sources'> {
  sourceIds: ReadonlySet<string>;
  binaryIds: ReadonlySet<BinaryId>;
}

/** The pictures that no file's page shows: those of stamps, of added objects and of buttons. */
const picturesOf = (page: PageRef) => [
  ...shownComments(page, {}).drawn.flatMap(({ comment, look }) =>
    !look && comment.kind === 'stamp' && comment.image ? comment.image.binary : [],
  ),
  ...page.objects.flatMap(object => (object.kind === 'image' ? object.binary : [])),
  ...editPictures([page]),
  ...iconsOf([page]),
];

/** Once the message of this state has been sent. */
export const followBaseOf = (
  { sources, ...rest }: Mirror,
  { binaries = [] }: FollowState,
  before?: FollowBase,
): FollowBase => ({
  ...rest,
  sourceIds: new Set(sources.map(({ id }) => id)),
  binaryIds: new Set([...(before?.binaryIds ?? []), ...binaries.map(([id]) => id)]),
});

export const followChanged = (base: FollowBase, { pages, extras, title, sources }: Mirror) =>
  pages !== base.pages ||
  extras !== base.extras ||
  title !== base.title ||
  sources.length !== base.sourceIds.size ||
  sources.some(({ id }) => !base.sourceIds.has(id));

/** Without a base, the whole document. */
export function followMessage(base: FollowBase | null, state: Mirror, view?: OpenView): FollowState {
  const known = new Set(base?.pages);
  const before = new Map(base?.pages.map(page => [page.id, page]));
  const changed = state.pages.filter(page => !known.has(page));
  const settings = base?.extras === state.extras ? {} : sentExtras(state.extras);
  const contents = [
    ...changed.flatMap(picturesOf),
    ...addedContents(state.extras.attachments),
    ...(settings.templates ?? []),
  ];
  const sent = new Set(contents.filter(id => !base?.binaryIds.has(id)));
  return compact({
    full: !base,
    sources: state.sources.map(({ id, name, bytes, password, ownerPassword, formGroup }) =>
      compact({ id, name, password, ownerPassword, formGroup, bytes: base?.sourceIds.has(id) ? undefined : bytes }),
    ),
    pages: state.pages.map(page => (known.has(page) ? page.id : sentPage(page, before.get(page.id)))),
    binaries: Array.from(sent, id => [id, binaries.get(id) ?? new Uint8Array()] as const),
    ...settings,
    title: state.title,
    view,
  });
}

/** Nothing when something is named that is not known. */
export function followPages(known: Pages, received: FollowState['pages']): PageRef[] | undefined {
  const byId = new Map(known.map(page => [page.id, page]));
  const pages = received.flatMap(
    page => (typeof page === 'string' ? byId.get(page) : receivedPage(page, byId.get(page.id))) ?? [],
  );
  return pages.length === received.length ? pages : undefined;
}
