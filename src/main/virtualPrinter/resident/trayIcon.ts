import { t } from '../../i18n';
import type { IconLook, StatusArea, StatusIcon } from '../../system/statusIcon/statusIcon';

interface Needs {
  status: StatusArea;
  /** Brings a window forward, or opens one. */
  showProgram(): void;
  openInbox(): void;
  quit(): void;
}

/** The icon by which the user finds, and ends, a program that waits for prints without a window. */
export function createTrayIcon({ status, showProgram, openInbox, quit }: Needs) {
  let icon: StatusIcon | undefined;
  const look = (): IconLook => ({
    tooltip: t('Ostrel PDF — imprimante prête'),
    menu: [
      { label: t('Ouvrir Ostrel PDF'), run: showProgram },
      { label: t('Impressions reçues'), run: openInbox },
      'separator',
      { label: t('Quitter Ostrel PDF'), run: quit },
    ],
    onClick: showProgram,
  });
  return {
    /** Can be called again at any time: the texts follow the program's language. */
    show(isWanted: boolean) {
      if (isWanted && icon) icon.change(look());
      else if (isWanted) icon = status.addIcon(look());
      else {
        icon?.remove();
        icon = undefined;
      }
    },
  };
}
