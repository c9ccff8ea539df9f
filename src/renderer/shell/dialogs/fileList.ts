import type { FileQuestion, FolderContents, FolderEntry } from '../../../bridge/dialogs';
import type { FileFacts, FileFilter } from '../../../bridge/files';
import { passes } from '../../../shared/extensions';
import { byId, core } from './dialogPage';
import { beginsPath, findByLetters, readableSize, type Sort, sorted } from './entries';
import { type Keys, NOTHING, type Selection, select } from './selection';

const ROW_HEIGHT = 30;
/** As many as the core looks up at once: what is in sight first, and nothing more once another folder is shown. */
const FACTS_AT_ONCE = 250;
/** Letters typed within this time belong together. */
const TYPING_PAUSE_MS = 900;
const NO_KEYS: Keys = { ctrlKey: false, shiftKey: false };

interface FileListEvents {
  selected(entries: FolderEntry[]): void;
  /** Double click, or Enter on the list. */
  opened(): void;
}

/** The list of a folder. Only the rows in sight exist, so that its length does not matter. */
export function createFileList(question: FileQuestion, on: FileListEvents) {
  const { locale, purpose, texts } = question;
  const grid = byId('list');
  const sheet = byId('rows');
  const template = byId<HTMLTemplateElement>('row');
  const dates = new Intl.DateTimeFormat(locale, {
    day: '2-digit',
    month: '2-digit',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });

  grid.ariaMultiSelectable = String(question.several);

  let contents: FolderContents = { path: '', way: [], entries: [] };
  let filter: FileFilter | undefined = question.filters[0];
  let sort: Sort = { by: 'name', descending: false };
  let facts = new Map<string, FileFacts | null>();
  let shown: FolderEntry[] = [];
  let rows = new Map<FolderEntry, HTMLElement>();
  let selection: Selection<FolderEntry> = NOTHING;
  let typed = '';
  let typedAt = 0;

  function arrange() {
    const wanted = contents.entries.filter(
      ({ name, folder }) => folder || (purpose !== 'folder' && passes(name, filter)),
    );
    shown = sorted(wanted, sort, facts, locale);
    sheet.style.height = `${shown.length * ROW_HEIGHT}px`;
    grid.ariaRowCount = String(shown.length + 1);
    byId('nothing').textContent = shown.length ? '' : contents.entries.length ? texts.noMatch : texts.empty;
    for (const header of grid.querySelectorAll<HTMLElement>('[data-sort]')) {
      const sorting = header.dataset.sort === sort.by;
      header.ariaSort = sorting ? (sort.descending ? 'descending' : 'ascending') : 'none';
    }
    draw();
  }

  function draw() {
    const from = Math.max(0, Math.floor(grid.scrollTop / ROW_HEIGHT) - 2);
    const inSight = shown.slice(from, from + Math.ceil(grid.clientHeight / ROW_HEIGHT) + 4);
    rows = new Map(inSight.map(entry => [entry, rows.get(entry) ?? newRow(entry)]));
    for (const [index, entry] of inSight.entries()) dress(rows.get(entry) as HTMLElement, entry, from + index);
    // A row that is taken out between two clicks gets no double click.
    const drawn = [...rows.values()];
    if (drawn.length !== sheet.children.length || drawn.some((row, index) => row !== sheet.children[index])) {
      sheet.replaceChildren(...drawn);
    }
    const current = selection.current && rows.get(selection.current);
    if (current) grid.setAttribute('aria-activedescendant', current.id);
    else grid.removeAttribute('aria-activedescendant');
  }

  function newRow({ name, folder }: FolderEntry): HTMLElement {
    const row = (template.content.cloneNode(true) as DocumentFragment).firstElementChild as HTMLElement;
    row.title = name;
    row.classList.toggle('folder', folder);
    row.querySelector('use')?.setAttribute('href', folder ? '#folder-icon' : '#file-icon');
    row.querySelector('td')?.append(name);
    return row;
  }

  function dress(row: HTMLElement, entry: FolderEntry, position: number) {
    row.id = `entry-${position}`;
    row.style.top = `${position * ROW_HEIGHT}px`;
    row.ariaRowIndex = String(position + 2);
    row.ariaSelected = String(selection.chosen.has(entry));
    row.classList.toggle('current', entry === selection.current);
    const known = facts.get(entry.name);
    const [date, size] = row.querySelectorAll('.fact');
    if (date && known) date.textContent = dates.format(known.modified);
    if (size && known && !entry.folder) size.textContent = readableSize(known.size, texts.sizeUnits, locale);
  }

  function choose(next: Selection<FolderEntry>) {
    // Several files can be opened together; a folder among them could only be entered.
    const chosen = next.chosen.size > 1 ? new Set([...next.chosen].filter(({ folder }) => !folder)) : next.chosen;
    selection = { ...next, chosen };
    draw();
    on.selected([...chosen]);
  }

  /** The keyboard goes to an entry; with Ctrl it leaves the selection as it is. */
  function moveTo(position: number, { ctrlKey, shiftKey }: Keys) {
    const at = Math.max(0, Math.min(position, shown.length - 1));
    const entry = shown[at];
    if (!entry) return;
    const lowest = (at + 1) * ROW_HEIGHT - (grid.clientHeight - sheet.offsetTop);
    grid.scrollTop = Math.max(lowest, Math.min(grid.scrollTop, at * ROW_HEIGHT));
    if (!ctrlKey || shiftKey) return choose(select(shown, selection, entry, { ctrlKey: false, shiftKey }));
    selection = { ...selection, current: entry };
    draw();
  }

  function type(letters: string, at: number) {
    typed = at - typedAt > TYPING_PAUSE_MS ? letters : typed + letters;
    typedAt = at;
    findTyped();
  }

  function findTyped() {
    const current = selection.current ? shown.indexOf(selection.current) : -1;
    const found = findByLetters(shown, typed, Math.max(current, 0));
    if (found >= 0) moveTo(found, NO_KEYS);
  }

  async function lookUpFacts() {
    const { path } = contents;
    const known = facts;
    const names = shown.map(({ name }) => name).filter(name => !known.has(name));
    for (let from = 0; from < names.length; from += FACTS_AT_ONCE) {
      const batch = names.slice(from, from + FACTS_AT_ONCE);
      const found = await core.entryFacts(path, batch);
      if (known !== facts) return;
      for (const [index, name] of batch.entries()) known.set(name, found[index] ?? null);
      draw();
    }
    if (sort.by !== 'name') arrange();
  }

  const keysOf = (event: Keys) => (question.several ? event : NO_KEYS);
  const entryAt = ({ target }: MouseEvent) => [...rows].find(([, row]) => row.contains(target as Node))?.[0];
  grid.addEventListener('mousedown', event => {
    const entry = entryAt(event);
    if (entry && event.button === 0) choose(select(shown, selection, entry, keysOf(event)));
  });
  grid.addEventListener('dblclick', event => entryAt(event) && on.opened());
  grid.addEventListener('scroll', draw);
  new ResizeObserver(draw).observe(grid);

  for (const header of grid.querySelectorAll<HTMLElement>('[data-sort]')) {
    header.addEventListener('click', () => {
      const by = header.dataset.sort as Sort['by'];
      // The latest and the largest are what people look for.
      sort = { by, descending: by === sort.by ? !sort.descending : by !== 'name' };
      arrange();
    });
  }

  grid.addEventListener('keydown', event => {
    const current = selection.current ? shown.indexOf(selection.current) : -1;
    const page = Math.floor(grid.clientHeight / ROW_HEIGHT) - 2;
    const target = {
      ArrowDown: current + 1,
      ArrowUp: Math.max(current, 1) - 1,
      PageDown: current + page,
      PageUp: current - page,
      Home: 0,
      End: shown.length - 1,
    }[event.key];
    if (event.altKey || event.target !== grid) return;
    if (target !== undefined) moveTo(target, keysOf(event));
    else if (event.key === 'Enter') {
      if (!selection.chosen.size && current >= 0) moveTo(current, NO_KEYS);
      on.opened();
    } else if (event.ctrlKey && event.key === 'a' && question.several) {
      choose({ ...selection, chosen: new Set(shown) });
    } else if (event.key === ' ' && selection.current && event.timeStamp - typedAt > TYPING_PAUSE_MS) {
      choose(select(shown, selection, selection.current, keysOf(event)));
    } else if (event.key.length === 1 && !event.ctrlKey && !beginsPath(event.key, typed)) {
      type(event.key, event.timeStamp);
    } else return;
    event.preventDefault();
  });

  return {
    /** The keyboard starts at the folder that the user comes from. */
    show(next: FolderContents, cameFrom?: string) {
      contents = next;
      grid.ariaLabel = next.way.at(-1)?.name ?? '';
      facts = new Map();
      selection = { ...NOTHING, current: next.entries.find(({ name }) => name === cameFrom) ?? null };
      grid.scrollTop = 0;
      arrange();
      if (selection.current) moveTo(shown.indexOf(selection.current), { ctrlKey: true, shiftKey: false });
      void lookUpFacts();
    },
    filter(next: FileFilter | undefined) {
      filter = next;
      arrange();
      void lookUpFacts();
    },
    chosen: () => [...selection.chosen],
    clear() {
      selection = { ...selection, chosen: new Set() };
      draw();
    },
    focus: () => grid.focus(),
    /** The letters that have led to the present entry. */
    typed: () => typed,
    /** Letters that come before those typed here since. */
    typedBefore(letters: string) {
      typed = letters + typed;
      findTyped();
    },
  };
}
