import type { Pages } from '../../../core/document/pageList';
import type { Point } from '../../../core/geometry/geometry';
import type { Presentation } from '../../../core/viewer/presentation';
import type { AdvancedToolInfo } from '../../advancedTools';
import type { CommandId } from '../../commands';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive, type Readable } from '../../window/slices';
import type { CountingLists } from '../advancedEditor/listItems';
import { documentState, documentTitle, hasDoc } from '../document/document';
import type { ViewSettings } from '../viewer/viewer';
import { tabsState } from './tabs';

export type BackstagePage = 'home' | 'options' | 'about';
/** A part of the options to which other places lead. */
export type OptionsSection = 'signatures' | 'forms' | 'spelling';

/** The File view, while it covers the ribbon and the document. */
export const backstage = defineSlice({
  shown: null as { page: BackstagePage; section?: OptionsSection } | null,
});

export const openOptions = (app: AppWindow, section?: OptionsSection) =>
  app.set(backstage, { shown: { page: 'options', section } });

/** What the window around the advanced editor shows of it and asks of it. */
export interface ShownEditor {
  scale: number;
  /** Of the page in view, counted from 0 with those that were added, and how many there are. */
  current: number;
  pageCount: number;
  /** What one was looking at when it was opened. */
  startsAt: { index: number; point?: Point };
  zoomTo(scale: number): void;
  goTo(index: number): void;
  /** What the title bar can hold of it. */
  tools: Readonly<Record<string, AdvancedToolInfo>>;
  runTool(id: string): void;
  /** A command of the window that means something in the editor. Most don't. */
  can(id: CommandId): boolean;
  run(id: CommandId): void;
  /** The editor gets every key first, and then what nobody has taken. */
  takeKeyFirst(press: KeyboardEvent): void;
  takeKeyLast(press: KeyboardEvent): void;
}

/** The advanced editor, while it has the window. */
export const advancedEditor = defineSlice({
  editor: null as ShownEditor | null,
  /** The warning before it is shown. */
  intro: false,
  /**
   * A corrected paragraph, by the id of its edit, for which it is to make room once it is open. Where the document goes on
   * with the file that was written of it, only its `text` tells which one it is.
   */
  roomFor: null as { pageId: string; id: string; text?: string } | null,
  draft: null as {
    /** Puts what it has added on the pages, which don't hold it yet. */
    layOut: Readable<(pages: Pages) => Pages>;
    /** Does so for copies: with what is being typed in an added box, and with further pages for what no longer fits. */
    written: Readable<(pages: Pages) => Pages>;
    /** The document takes over what is being typed in an added box, unless it is given up. */
    endTyping(keeps: boolean): void;
    /** The document takes all of it over, and the editor closes: at once, unless something has to be prepared. */
    finish(): void | Promise<void>;
    /** Once it has closed: for who was still typing. */
    reopen(): void;
    /** For the texts of the pages, which are typed as without it. */
    lists: CountingLists;
  } | null,
  /** From the moment at which the editor is left until it has closed: something may still have to be prepared. */
  closing: null as {
    /** Whether it has closed. It never fails. */
    done: Promise<boolean>;
    /** Runs it afterwards, or tells that it could not follow. */
    command(id: CommandId, canFollow: boolean): void;
    /** The same for what is asked of the editor itself. */
    tool(id: string): void;
  } | null,
});

export const shownEditor = derive(
  ({ get }) => [get(advancedEditor).editor, get(hasDoc)],
  (editor, isThere) => (isThere ? editor : null),
);

/** What fills the window between its title bar and its status bar. */
export const mainArea = derive(
  ({ get }) => [!!get(shownEditor), !!get(backstage).shown],
  (advanced, file) => (advanced ? 'advancedEditor' : file ? 'backstage' : 'document'),
);

export const reading = defineSlice({
  /** The whole screen, without bars. */
  readingMode: false,
  /** Reading mode page by page, with the view to return to. */
  presentation: null as { prefs: Presentation; before: Partial<ViewSettings> } | null,
});

/** The bars that a document has asked to hide when it was opened. */
export const docBars = defineSlice({
  hidden: null as { menubar: boolean; toolbar: boolean; windowUi: boolean } | null,
});

/** Of several windows on one document: 1 for the one that the others follow. */
export const windowNumber = defineSlice({ number: null as number | null });

export const windowTitle = derive(
  ({ get }) => [
    get(hasDoc),
    get(documentTitle),
    get(windowNumber).number ?? (get(documentState).following ? 2 : null),
    get(tabsState).tabs.find(({ active }) => active)?.folder,
  ],
  (shown, title, number, folder) =>
    shown ? `${title}${number ? `:${number}` : ''}${folder ? ` (${folder})` : ''}` : '',
);
