import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { manualMembers } from '../../bridge/manual';
import { editItems } from '../editMenu/editMenu';
import { mainLanguage, t } from '../i18n';
import { logError } from '../journal/errorLog';
import { type OwnWindow, openOwnWindow } from '../shell/ownWindow';
import { type PageHandlers, tellPage } from '../shell/serve';
import type { Shell, ShellWindow } from '../shell/shell';
import { centeredIn, workAreaOf } from '../windows/placement';
import { manualFile } from './manualFile';

const TOPIC = /^[a-z\d-]{1,40}$/;

interface Shown {
  own: OwnWindow;
  path: string;
  topic: string;
}

/** The user's manual has one window, which comes forward when another section is asked for. `folder` holds its files. */
export function createManual(shell: Shell, folder: string): PageHandlers<typeof manualMembers> {
  let shown: Shown | null = null;

  /** In French where the program's own language has none. */
  function manualPath() {
    const found = [mainLanguage(), 'fr' as const].map(language => join(folder, manualFile(language))).find(existsSync);
    if (!found) throw new Error(t('Le manuel d’utilisation est introuvable dans le dossier du logiciel.'));
    return found;
  }

  function open(owner: ShellWindow | null, topic: string): Shown {
    const path = manualPath();
    const own = openOwnWindow(shell, {
      page: 'manual/manual',
      size: { width: 1100, height: 900 },
      owner,
      place: (over, size, screens) => centeredIn(size, workAreaOf(screens, over), 20),
    });
    own.window.setTitle(t('Ostrel PDF — Manuel d’utilisation'));
    own.view.onEditMenu(target => target.editable && own.view.popUpMenu(editItems(own.view, target)));
    own.onFailed(reason => logError({ source: t('Manuel d’utilisation'), message: reason }));
    own.window.onClosed(() => {
      shown = null;
      if (owner?.alive && owner.visible) owner.raise();
    });
    return { own, path, topic };
  }

  return {
    openManual({ view }, asked = '') {
      const topic = TOPIC.test(asked) ? asked : '';
      if (!shown) {
        shown = open(view.window, topic);
        return;
      }
      shown.own.window.raise();
      // He may have read on elsewhere since.
      if (topic || shown.topic) tellPage(shown.own.view, 'onManualTopic', topic);
      shown.topic = topic;
    },
    async readManual({ view }) {
      if (view !== shown?.own.view) throw new Error('this is not the window of the manual');
      return { pdf: await readFile(shown.path), topic: shown.topic };
    },
    closeManual({ view }) {
      if (view === shown?.own.view) shown.own.close();
    },
  };
}
