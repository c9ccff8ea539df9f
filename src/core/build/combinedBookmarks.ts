import { type Bookmark, newBookmarkId } from '../document/bookmarks';

/** A file of a combination. */
export interface CombineGroup {
  name: string;
  /** Null when no page of it was taken. */
  firstPageId: string | null;
  /** Its own bookmarks, on the pages of the result. */
  children: readonly Bookmark[];
  /** Its subfolder. */
  folder?: string;
}

export const bookmarkTitle = (fileName: string, keepExtension: boolean) =>
  keepExtension ? fileName : fileName.replace(/\.[^./\\]+$/, '');

const stepsOf = (path: string) => path.split(/[\\/]+/).filter(Boolean);

/** The subfolder of each file below the folder that all of them are in; empty for a file that lies there itself. */
export function subfoldersOf(locations: readonly string[]): string[] {
  const folders = locations.map(location => stepsOf(location).slice(0, -1));
  const [first = []] = folders;
  const isShared = (step: string, at: number) =>
    folders.every(folder => folder[at]?.toLowerCase() === step.toLowerCase());
  const firstOwn = first.findIndex((step, at) => !isShared(step, at));
  const shared = firstOwn < 0 ? first.length : firstOwn;
  return folders.map(folder => folder.slice(shared).join('/'));
}

interface Branch {
  bookmark: Bookmark;
  children: Bookmark[];
}

/** The bookmarks that the document has, then one for each file, in those of its folders. */
export function combinedBookmarks(
  existing: readonly Bookmark[],
  groups: readonly CombineGroup[],
  keepExtension = false,
): Bookmark[] {
  const top: Bookmark[] = [...existing];
  const folders = new Map<string, Branch>();

  for (const { name, firstPageId: pageId, children, folder = '' } of groups) {
    if (pageId === null) continue;
    let [siblings, path] = [top, ''];
    for (const step of stepsOf(folder)) {
      path += `/${step}`;
      let branch = folders.get(path);
      if (!branch) {
        const inside: Bookmark[] = [];
        branch = {
          bookmark: { id: newBookmarkId(), title: step, pageId, open: true, children: inside },
          children: inside,
        };
        folders.set(path, branch);
        siblings.push(branch.bookmark);
      }
      siblings = branch.children;
    }
    siblings.push({ id: newBookmarkId(), title: bookmarkTitle(name, keepExtension), pageId, open: false, children });
  }
  return top;
}
