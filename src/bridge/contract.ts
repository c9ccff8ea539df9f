import { applicationMembers } from './application';
import { automationMembers } from './automation';
import { clipArtMembers } from './clipArt';
import { conversionMembers } from './conversions';
import { copiedFileMembers } from './copiedFiles';
import { documentMembers } from './documents';
import { fileMembers } from './files';
import { folderMembers } from './folders';
import { followWindowMembers } from './followWindows';
import { formMembers } from './forms';
import { journalMembers } from './journal';
import { mailMembers } from './mail';
import { manualMembers } from './manual';
import type { EventNames, EventValues, PageSide } from './member';
import { ocrLanguageMembers } from './ocrLanguages';
import { pageClipboardMembers } from './pageClipboard';
import { printingMembers } from './printing';
import { protectionMembers } from './protection';
import { recentFileMembers } from './recentFiles';
import { recoveryMembers } from './recovery';
import { savingMembers } from './saving';
import { scanningMembers } from './scanning';
import { sharedReviewMembers } from './sharedReview';
import { signingMembers } from './signing';
import { spellDictionaryMembers, spellMenuMembers } from './spelling';
import { systemFontMembers } from './systemFonts';
import { tabMembers } from './tabs';
import { textIndexMembers } from './textIndex';
import { updateMembers } from './updates';
import { virtualPrinterMembers } from './virtualPrinter';
import { watchFolderMembers } from './watchFolder';
import { windowMembers } from './window';
import { workstationMembers } from './workstation';

/** Everything that a page can ask of the core, tell it or hear from it. */
export const desktopMembers = {
  ...fileMembers,
  ...folderMembers,
  ...watchFolderMembers,
  ...pageClipboardMembers,
  ...copiedFileMembers,
  ...windowMembers,
  ...documentMembers,
  ...tabMembers,
  ...followWindowMembers,
  ...savingMembers,
  ...formMembers,
  ...journalMembers,
  ...recoveryMembers,
  ...workstationMembers,
  ...applicationMembers,
  ...recentFileMembers,
  ...signingMembers,
  ...protectionMembers,
  ...scanningMembers,
  ...ocrLanguageMembers,
  ...spellDictionaryMembers,
  ...systemFontMembers,
  ...printingMembers,
  ...virtualPrinterMembers,
  ...automationMembers,
  ...conversionMembers,
  ...textIndexMembers,
  ...mailMembers,
  ...clipArtMembers,
  ...updateMembers,
  ...manualMembers,
  ...sharedReviewMembers,
  ...spellMenuMembers,
};
export type DesktopMembers = typeof desktopMembers;

/** The object `desktop` of every page. */
export type Desktop = PageSide<DesktopMembers>;

export type DesktopEvent = EventNames<DesktopMembers>;
export type DesktopEventValues<Name extends DesktopEvent> = EventValues<DesktopMembers, Name>;
