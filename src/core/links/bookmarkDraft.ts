// What the properties of a bookmark start from, and what they change of it.
import { compact } from '../../shared/compact';
import { isSafeUrl } from '../document/addresses';
import type { Bookmark } from '../document/bookmarks';
import type { LinkTarget } from '../document/linkTarget';
import type { NamedColor, Rgb } from '../geometry/color';
import { french } from '../i18n';
import { draftOf, type TargetContext, type TargetDraft, targetOfDraft } from './linkDraft';
import type { PlacedDestination } from './namedDestinations';

/** The first is the colour of the text around. */
export const BOOKMARK_COLORS: readonly (Omit<NamedColor, 'color'> & { color: Rgb | undefined })[] = [
  { name: french('Couleur du thème'), color: undefined },
  { name: french('Rouge'), color: [0.8, 0.1, 0.1] },
  { name: french('Orange'), color: [0.85, 0.45, 0] },
  { name: french('Vert'), color: [0.1, 0.55, 0.2] },
  { name: french('Bleu'), color: [0.1, 0.3, 0.8] },
  { name: french('Violet'), color: [0.5, 0.2, 0.7] },
  { name: french('Gris'), color: [0.45, 0.45, 0.45] },
];

/** Where it leads, unless that is a page without a name in this document. */
function aimOf({ url, file, attachment, action, pageId }: Bookmark, destinations: readonly PlacedDestination[]) {
  if (url) return { kind: 'url', url } as const;
  if (file) return { kind: 'file', ...file } as const;
  if (attachment) return { kind: 'attachment', name: attachment } as const;
  if (action?.kind !== 'dest') return action;
  const isMeant = (place: PlacedDestination) => !pageId || place.pageId === pageId;
  const own = destinations.find(place => (place.readAs ?? place.name) === action.name && isMeant(place));
  // Of two joined files with one name, the document has that of the first.
  const isAnothers = !own && destinations.some(({ name, readAs }) => name === action.name || readAs === action.name);
  return isAnothers ? undefined : { ...action, name: own?.name ?? action.name };
}

/** `kind` "page" stands for the page that the bookmark has. */
export function bookmarkDraft(bookmark: Bookmark, destinations: readonly PlacedDestination[]): TargetDraft {
  const initial = aimOf(bookmark, destinations);
  const context: TargetContext = { pages: [], pageBox: () => undefined, initial };
  const draft = draftOf(context, 0, destinations[0] ? [destinations[0].name] : []);
  return { ...draft, url: draft.url || 'https://' };
}

const isSameDraft = (a: TargetDraft, b: TargetDraft) => JSON.stringify(a) === JSON.stringify(b);

/** What the draft changes of the bookmark: nothing while nobody has changed it; undefined while it is incomplete. */
export function aimChanges(
  draft: TargetDraft,
  start: TargetDraft,
  { pageId, view }: Bookmark,
  destinations: readonly PlacedDestination[],
): Partial<Bookmark> | undefined {
  if (isSameDraft(draft, start)) return {};
  const none = { url: undefined, file: undefined, attachment: undefined, action: undefined };
  if (draft.kind === 'page') return none;
  const target = targetOfDraft(draft, { pages: [], pageBox: () => undefined });
  if (!target || (draft.kind === 'url' && !isSafeUrl(draft.url.trim()))) return undefined;
  const place = target.kind === 'dest' && destinations.find(({ name }) => name === target.name);
  if (place) return { ...none, action: target, pageId: place.pageId, view: place.view };
  if (target.kind === 'dest') return { ...none, action: target, pageId, view };
  return { ...none, ...fieldsOf(target), pageId: null, view: undefined };
}

function fieldsOf(target: LinkTarget): Partial<Bookmark> {
  switch (target.kind) {
    case 'url':
      return { url: target.url };
    case 'file': {
      const { path, page = 1 } = target;
      return { file: compact({ path, page: page > 1 ? page : undefined }) };
    }
    case 'attachment':
      return target.id ? { action: target } : { attachment: target.name };
    default:
      return { action: target };
  }
}

/** Gives the very same bookmark when nothing is another. */
export function withChanges(bookmark: Bookmark, changes: Partial<Bookmark>): Bookmark {
  const isSame = Object.entries(changes).every(
    ([key, value]) => JSON.stringify(value) === JSON.stringify(Reflect.get(bookmark, key)),
  );
  return isSame ? bookmark : compact({ ...bookmark, ...changes });
}
