import { answerFor, type BusInterfaces } from '../../busObjects';
import { BUS, type BusObject, type SessionBus } from '../../sessionBus';
import { createIconMenu } from '../iconMenu';
import type { IconLook, StatusIcon } from '../statusIcon';
import { MENU, panelMenu, ROOT } from './panelMenu';
import { type Pixmap, readPixmaps } from './pixmaps';
import { stayOnBus } from './stayOnBus';

/** Keeps the list of icons for the panels of the desktop. */
const WATCHER: BusObject = ['org.kde.StatusNotifierWatcher', '/StatusNotifierWatcher'];
const ITEM = 'org.kde.StatusNotifierItem';
const ITEM_PATH = '/StatusNotifierItem';
const MENU_PATH = '/MenuBar';

/**
 * An icon in the panel of a Linux desktop. It has a connection of its own, since it leaves the panel with that. `images` is
 * the folder of the program's icons.
 */
export function addPanelIcon(firstLook: IconLook, images: string): StatusIcon {
  let look = firstLook;
  let pixmaps: readonly Pixmap[] = [];
  let revision = 1;
  let current: SessionBus | undefined;
  const menu = createIconMenu();
  menu.change(look.menu);

  const click = () => {
    // Called later: what fails in the menu or window is no failure of this call.
    setImmediate(() => look.onClick());
    return [];
  };
  const item: BusInterfaces = {
    [ITEM]: {
      properties: {
        Category: ['s', () => 'ApplicationStatus'],
        Id: ['s', () => 'ostrel-pdf'],
        // What a screen reader says.
        Title: ['s', () => look.tooltip],
        Status: ['s', () => 'Active'],
        WindowId: ['i', () => 0],
        IconThemePath: ['s', () => ''],
        IconName: ['s', () => ''],
        IconPixmap: ['a(iiay)', () => pixmaps],
        OverlayIconName: ['s', () => ''],
        OverlayIconPixmap: ['a(iiay)', () => []],
        AttentionIconName: ['s', () => ''],
        AttentionIconPixmap: ['a(iiay)', () => []],
        AttentionMovieName: ['s', () => ''],
        ToolTip: ['(sa(iiay)ss)', () => ['', [], look.tooltip, '']],
        ItemIsMenu: ['b', () => false],
        Menu: ['o', () => MENU_PATH],
      },
      methods: {
        Activate: ['ii', '', click],
        SecondaryActivate: ['ii', '', click],
        // Panels show the menu by themselves.
        ContextMenu: ['ii', '', () => []],
        Scroll: ['is', '', () => []],
      },
      signals: { NewTitle: '', NewToolTip: '', NewIcon: '', NewStatus: 's' },
    },
  };

  const leave = stayOnBus(async bus => {
    pixmaps = await readPixmaps(images);
    bus.serve(answerFor({ [ITEM_PATH]: item, [MENU_PATH]: panelMenu(menu, () => revision) }));
    const register = () => bus.call(WATCHER, `${WATCHER[0]}.RegisterStatusNotifierItem`, 's', [ITEM_PATH]);
    // Without a watcher there is no panel for icons. One may come, or be started anew.
    bus.onSignal(({ name, values: [service, , owner] }) => {
      const isThere = name === `${BUS[0]}.NameOwnerChanged` && service === WATCHER[0] && owner;
      if (isThere) register().catch(() => {});
    });
    await bus.listen(BUS, `member='NameOwnerChanged',arg0='${WATCHER[0]}'`);
    current = bus;
    await register().catch(() => {});
  });

  return {
    change(next) {
      const isOtherText = next.tooltip !== look.tooltip;
      look = next;
      if (menu.change(look.menu)) {
        revision++;
        current?.announce(MENU_PATH, `${MENU}.LayoutUpdated`, 'ui', [revision, ROOT]);
      }
      if (isOtherText) for (const part of ['NewTitle', 'NewToolTip']) current?.announce(ITEM_PATH, `${ITEM}.${part}`);
    },
    remove: leave,
  };
}
