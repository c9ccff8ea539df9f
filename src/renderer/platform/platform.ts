import type { Desktop } from '../../bridge/contract';
import type { NewFile } from '../../bridge/files';
import type { FollowState } from '../../bridge/followWindows';
import type { RecoveryMeta } from '../../bridge/recovery';
import type { SpellMenu } from '../../bridge/spelling';
import type { Arrangement, KeepChanges, TabDrop, Uncleaned } from '../../bridge/tabs';
import type { TitleColors } from '../../bridge/window';
import type { LanguageCode } from '../../core/i18n';
import type { RecentChange, RecentEntry } from '../../shared/recentList';
import { SUPPORT_EMAIL } from '../../shared/support';
import { afterFailure, hasHelper, hasPrinter, hasUpdates, isFollower, safeStart } from '../startUp';
import { batchServices } from './batch';
import { certificateServices } from './certificates';
import { conversionServices } from './conversions';
import { directPrintServices } from './directPrint';
import { openElsewhere } from './documents';
import { fileServices } from './files';
import { onWindows } from './onWindows';
import { profileSecurityServices } from './profileSecurity';
import { savingServices } from './saving';
import { scannerServices } from './scanner';
import { signingServices } from './signing';
import { noteStored } from './storedBytes';
import { textIndexServices } from './textIndex';

/** What the program can do for a page beyond the page itself. */
export interface Platform extends ReturnType<typeof servicesOf> {}

export type JournalService = Platform['stability']['journal'];

/** Over `window.desktop`: only a page of the program has one. */
export function createDesktopPlatform(): Platform {
  if (!window.desktop) throw new Error('this page was not opened by the program');
  return servicesOf(window.desktop);
}

const servicesOf = (desktop: Desktop) => ({
  /** The page draws the title bar itself, under the window's own buttons. */
  customTitleBar: true,
  ...fileServices(desktop),
  ...savingServices(desktop),
  ...conversionServices(desktop),

  /** The documents that this tab was made for, once. The page of a tab made ahead waits here. */
  async initialDocuments() {
    const documents = await desktop.initialDocuments();
    for (const file of documents.flat()) noteStored(file);
    return documents;
  },
  /** What it showed before its page failed, once. */
  interruptedDocument: desktop.interruptedDocument,
  /** The copies that there are have been offered, and the user has answered. */
  copiesOffered: () => desktop.copiesOffered(),
  /** Files that come from outside while it is there. */
  onOpenPaths: desktop.onOpenPaths,
  /** For each file whether the page may open it. The tab that has it already comes forward. */
  claimFiles: desktop.claimFiles,
  releaseFiles: desktop.releaseFiles,
  onAskedAgain: desktop.onAskedAgain,
  /** What the tab strip and the questions before closing say of this tab. */
  setDirty: (dirty: boolean, title: string, hasDocument: boolean, location?: string) =>
    desktop.setDirty(dirty, title, hasDocument, location),
  /** Of the user's account; empty when it can't be had. */
  userName: desktop.userName,
  setTheme: (theme: 'system' | 'light' | 'dark', titleBar: TitleColors) => desktop.setTheme(theme, titleBar),
  /** After the page's own print: settles when the system has the sheets, with false when the user has cancelled. */
  printEnded: desktop.printEnded,
  /** Every window is asked to close. */
  quit: desktop.closeWindow,

  batch: batchServices(desktop),
  /** For the watched folder; most tabs never need them. */
  watchFolder: async () => (await import('./watchFolder')).watchFolderServices(desktop),
  textIndex: textIndexServices(desktop),
  /** Commands that come from outside: the start of the program, its entries in the task bar, other tabs. */
  shortcuts: {
    /** The command that the program was started with, once. */
    take: desktop.takeStartupCommand,
    onCommand: desktop.onRunCommand,
  },
  tabs: {
    /** Opens each document in a tab of its own, or in a window of its own. */
    open: openElsewhere(desktop),
    /** Opens files on disk elsewhere, which their tabs read themselves. */
    openPaths: (paths: string[], mode: 'windows' | 'tabs') => desktop.openPathsElsewhere(paths, mode),
    /** This tab has something to show: until then the user sees the one before. */
    ready: () => desktop.tabReady(),
    /** Nothing has opened in this tab: one that was made for a document goes. */
    openedNothing: () => desktop.openedNothing(),
    /** Sentences that name a file each. They are shown where the user is. */
    notOpened: (sentences: string[]) => desktop.notOpened(sentences),
    list: desktop.tabsList,
    onChange: desktop.onTabsChanged,
    /** The documents of all other tabs. */
    openDocuments: desktop.openDocuments,
    activate: (tab: number) => desktop.activateTab(tab),
    close: (tab: number) => desktop.closeTab(tab),
    closeAll: desktop.closeAllTabs,
    /** The document of this page, after the question about its changes. True when the page is to empty itself. */
    closeDocument: desktop.closeDocument,
    /** Whether the user is to be asked about cleaning the document before it closes. */
    setUncleaned: (uncleaned: Uncleaned) => desktop.setUncleaned(uncleaned),
    /** Whether the user is to be asked before the page closes, for it works on a list of files. */
    setInBatch: (isInBatch: boolean) => desktop.setInBatch(isInBatch),
    /** `keep` answers whether nothing would be lost if the page closed then. */
    onKeepChanges: (keep: (how: KeepChanges) => Promise<boolean>) =>
      // Whether it has changes after a join is known without it.
      desktop.onKeepChanges(async how => desktop.changesKept(how, await keep(how).catch(() => how === 'join'))),
    cycle: (step: 1 | -1) => desktop.cycleTab(step),
    /** Puts a tab of any window at a position of this window's strip. */
    attach: (tab: number, position: number) => desktop.attachTab(tab, position),
    /** Gives a tab a window of its own, where it was dropped. */
    detach: (tab: number, drop?: TabDrop) => desktop.detachTab(tab, drop),
    moveToWindow: (tab: number, window: number) => desktop.moveTabToWindow(tab, window),
    sideBySide: (tab: number) => desktop.tabSideBySide(tab),
    arrange: (mode: Arrangement) => desktop.arrangeWindows(mode),
    /** Returns how many tabs were told. */
    applyRedactionsElsewhere: desktop.applyRedactionsElsewhere,
    /** Whether this tab runs what one page alone does for the whole program. */
    isPrimary: desktop.isPrimaryTab,
  },
  windowView: {
    /** Changes the size of the window, in pixels. */
    fit: (widthChange: number, heightChange: number) => desktop.fitWindow(widthChange, heightChange),
    center: desktop.centerWindow,
    /** Settles when the window is visible or closed. */
    shown: desktop.windowShown,
  },
  language: {
    /** Tells the core what the user has chosen: the program speaks it from its next start on. */
    sync: (language: LanguageCode) => desktop.setLanguage(language),
  },
  /** The installed fonts that a document can be written with. */
  fonts: {
    list: desktop.listFonts,
    /** The page's font source: features get their faces from `loadFontFace`. */
    read: (family: string, bold: boolean, italic: boolean) => desktop.readFont(family, bold, italic),
    /** Faces that together have these characters, as far as any has them: see `letterFonts`. */
    readFor: (characters: string, bold: boolean, italic: boolean) => desktop.readFontsFor(characters, bold, italic),
  },
  /** Printers without the browser's help, which only Windows has. */
  directPrint: onWindows ? directPrintServices(desktop) : undefined,
  /** By which any program makes a PDF. */
  printer: hasPrinter
    ? {
        state: desktop.printerState,
        /** Installs, repairs or removes it, once the system's question is answered. */
        change: desktop.changePrinter,
        /** Whether the program stays ready without a window. */
        resident: desktop.printerResident,
        setResident: (on: boolean) => desktop.setPrinterResident(on),
        openProfiles: desktop.openPrintProfiles,
      }
    : undefined,
  /** The icon near the clock for what works by itself. The primary tab alone has one. */
  tray: {
    set: desktop.setAutomationTray,
    /** A notification, with its title and text. A click on it opens the scan inbox. */
    notify: desktop.automationNotify,
  },
  /** The languages that the user adds for text recognition. */
  ocrLanguages: {
    /** The codes of the languages. */
    list: desktop.ocrLanguagesList,
    /** Answers the code. A failure is a sentence for the user. */
    add: (name: string, bytes: Uint8Array) => desktop.ocrLanguagesAdd(name, bytes),
    remove: (code: string) => desktop.ocrLanguagesRemove(code),
  },
  /** The dictionaries that the user adds for the speller. */
  spellDictionaries: {
    /** The codes of the languages. */
    list: desktop.spellDictionariesList,
    /** Answers the code. A failure is a sentence for the user. */
    add: (files: NewFile[]) => desktop.spellDictionariesAdd(files),
    remove: (code: string) => desktop.spellDictionariesRemove(code),
  },
  /** The user's own little library of pictures. What fails is a sentence for him. */
  clipArt: {
    list: desktop.clipArtList,
    read: (category: string, name: string, signal?: AbortSignal) => desktop.clipArtRead(category, name, signal),
    /** Without `overwrite` a name that is taken gets a number. Answers the names of those that are now there. */
    add: (category: string, files: NewFile[], overwrite: boolean) => desktop.clipArtAdd(category, files, overwrite),
    /** Without an extension the new name gets that of the old one. Answers it. */
    rename: (category: string, from: string, to: string) => desktop.clipArtRename(category, from, to),
    remove: (category: string, name: string) => desktop.clipArtDelete(category, name),
    category: (action: 'create' | 'rename' | 'delete', name: string, to = '') =>
      desktop.clipArtCategory(action, name, to),
  },
  scanner: scannerServices(desktop),
  spellMenu: (menu: SpellMenu) => desktop.setSpellMenu(menu),
  signing: signingServices(desktop),
  certificates: certificateServices(desktop),
  profileSecurity: profileSecurityServices(desktop),
  /** The user's own mail program, which opens a new message. */
  mail: { send: desktop.mailDocument, sendMany: desktop.mailDocuments },
  /** The user's manual, in its own window. Without a section it opens at its beginning. */
  manual: { open: (section?: string) => desktop.openManual(section) },
  /** One list for all windows. */
  recents: {
    get: desktop.recentsGet,
    /** Offers a list to a core that has none. Returns the one that counts. */
    seed: (list: RecentEntry[]) => desktop.recentsSeed(list),
    /** `limit` is the number of entries kept besides the pinned ones. */
    change: (change: RecentChange, limit: number) => desktop.recentsChange(change, limit),
    onChange: desktop.onRecentsChange,
  },
  /** Files of a common folder, by their paths from there on: `isReviewPath` says which. Nothing is touched before `agree`. */
  reviewFiles: {
    /** The user chooses a common folder, and so agrees to it. Null when he cancels. */
    pickFolder: (title: string, folder = '') => desktop.reviewFolderPick(title, folder),
    /**
     * The folder that a document names, if the user agrees to it, or the one that he has chosen in its place. He is asked
     * once; a "no", which is null, holds until the program ends, unless `again` has him asked anew.
     */
    agree: (folder: string, again = false) => desktop.reviewFolderAgree(folder, again),
    /** Which common folder of this workstation has the review: this one before others. Fails when none has. */
    find: (folder: string, id: string) => desktop.reviewFolderFind(folder, id),
    /** Fails when the folder hasn't the review, or is away. */
    check: (folder: string, id: string) => desktop.reviewFolderCheck(folder, id),
    write: (folder: string, path: string, data: string | Uint8Array) => desktop.reviewFileWrite(folder, path, data),
    /** Null for a file that is missing, or can't be read. */
    read: async (folder: string, path: string) => (await desktop.reviewFileRead(folder, path, false)) as string | null,
    readBytes: async (folder: string, path: string) =>
      (await desktop.reviewFileRead(folder, path, true)) as Uint8Array<ArrayBuffer> | null,
    list: (folder: string, path: string) => desktop.reviewFileList(folder, path),
    remove: (folder: string, path: string) => desktop.reviewFileRemove(folder, path),
  },
  /** What all participants have published, the author too. Of the files whose stamps are `known`, the text isn't given. */
  reviewSync: (folder: string, id: string, author: string, known: string[]) =>
    desktop.reviewSync(folder, id, author, known),
  reviewPublish: (folder: string, id: string, author: string, json: string) =>
    desktop.reviewPublish(folder, id, author, json),
  /** Sends data to an http or https address, if the user agrees to it. Null if he doesn't. */
  sendForm: (address: string, contentType: string, body: Uint8Array) => desktop.sendForm(address, contentType, body),
  screenReader: {
    active: desktop.screenReaderActive,
    onChange: desktop.onScreenReaderChange,
  },
  stability: {
    /** The core has loaded this tab again because its page had failed. */
    afterFailure,
    /** The program runs with its default display and without acceleration. */
    safeMode: safeStart,
    journal: {
      read: desktop.errorLogRead,
      openFolder: desktop.openJournalFolder,
      support: {
        address: SUPPORT_EMAIL,
        copyAddress: () => navigator.clipboard.writeText(SUPPORT_EMAIL),
        /** Gives its path; null when the user cancels. */
        saveReport: (origin: 'aide') => desktop.saveReport(origin),
        /** Null where the program has nobody to send them to. */
        autoReports: { get: desktop.errorReportsGet, set: (on: boolean) => desktop.errorReportsSet(on) },
      },
    },
    /** Hardware acceleration, for the next launches. */
    graphics: { state: desktop.graphicsState, set: (on: boolean) => desktop.setGraphics(on) },
  },

  /** Newer versions of the program. */
  updates: hasUpdates
    ? {
        check: desktop.checkUpdates,
        /** Tells the bytes received and those to come, 0 while that is unknown. Fails with a sentence for the user. */
        async download(onProgress: (received: number, total: number) => void) {
          const stopListening = desktop.onUpdateProgress((received, total) => onProgress(received, total || 0));
          return desktop.downloadUpdate().finally(stopListening);
        },
        cancel: () => desktop.cancelUpdate(),
        /** Closes the program to install what was downloaded. */
        restart: desktop.restartToUpdate,
      }
    : undefined,
  defaultApp: hasHelper
    ? {
        /** Whether the program opens PDF files; null when it can't be known. */
        isDefault: desktop.isDefaultPdfApp,
        openSettings: desktop.openDefaultAppsSettings,
      }
    : undefined,
  /** The filter through which the system's search reads PDF files; null when there is none. */
  windowsSearchStatus: hasHelper ? desktop.windowsSearchStatus : undefined,

  splash: { enabled: desktop.splashEnabled, setEnabled: (on: boolean) => desktop.setSplashEnabled(on) },
  /** The first window waits until its page says this. */
  startupReady: () => desktop.startupReady(),

  /** Copies of documents with unsaved changes. Those of a follow window are its origin's. */
  recovery: isFollower
    ? undefined
    : {
        write: (key: string, meta: RecoveryMeta, bytes: Uint8Array) => desktop.recoveryWrite(key, meta, bytes),
        /** The protected form of a secret; null where there can be none. */
        lock: (secret: string) => desktop.recoveryLock(secret),
        unlock: (form: string) => desktop.recoveryUnlock(form),
        clear: (key: string) => desktop.recoveryClear(key),
        /** The copies that no page holds, the latest first. */
        list: desktop.recoveryList,
        read: (key: string) => desktop.recoveryRead(key),
        /** Answers whether this page now holds it. */
        adopt: (key: string) => desktop.recoveryAdopt(key),
        discard: (key: string) => desktop.recoveryDiscard(key),
      },

  /** Further windows on one document. */
  follow: {
    isFollower,
    open: desktop.followOpen,

    // For the window that has the document.
    onRequest: desktop.onFollowRequest,
    onEnd: desktop.onFollowEnd,
    /** To one follow window, or to all. */
    send: (tab: number | null, state: FollowState) => desktop.followSend(tab, state),
    release: desktop.followRelease,

    // For those that follow it.
    start: desktop.followStart,
    onState: desktop.onFollowState,
    showOrigin: desktop.followShowOrigin,
    close: desktop.followClose,
  },
});
