import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import { advancedEditor } from '../../state/frame/frame';
import {
  isDefaultQuick,
  MOST_QUICK_TOOLS,
  QUICK_DEFAULT,
  type QuickMode,
  quickAccessUi,
  saveQuickAccess,
  useQuickAccess,
  withQuickTool,
} from '../../state/frame/quickAccess';
import { useAppWindow } from '../../window/hooks';
import { ContextMenu, type MenuEntry } from '../kit/menus/Menu';
import { quickLabel } from './quickTools';

/** Commands that are one click away; the dialog has all the others. */
const COMMON = {
  normal: ['new', 'open', 'save', 'saveAs', 'print', 'sendMail', 'undo', 'redo', 'close'],
  advanced: ['save', 'undo', 'redo', 'print', 'close', 'cut', 'copy', 'paste', 'bold', 'italic', 'replace'],
};

interface QuickMenuProps {
  x: number;
  y: number;
  mode: QuickMode;
  /** The tool that it is about; without one it is about the bar. */
  id?: string;
  overflow: readonly string[];
  button: Element | null;
}

export function QuickMenu({ mode, id, overflow, ...place }: QuickMenuProps) {
  const app = useAppWindow();
  const setting = useQuickAccess();
  const list = setting[mode];
  const save = (ids: readonly string[]) => saveQuickAccess({ ...setting, [mode]: ids });
  const customize = () => app.set(quickAccessUi, { dialog: mode });

  const toggling = (tool: string, label: string): MenuEntry => ({
    label,
    disabled: !list.includes(tool) && list.length >= MOST_QUICK_TOOLS,
    onClick: () => save(withQuickTool(list, tool, !list.includes(tool))),
  });
  const running = (tool: string): MenuEntry => ({
    label: quickLabel(mode, tool),
    disabled: mode === 'normal' && !app.enabled(tool as CommandId),
    onClick: () => (mode === 'normal' ? app.command(tool as CommandId) : app.get(advancedEditor).editor?.runTool(tool)),
  });

  const items = id
    ? [
        toggling(
          id,
          list.includes(id)
            ? t('Retirer de la barre d’outils Accès rapide')
            : t('Ajouter à la barre d’outils Accès rapide'),
        ),
        null,
        { label: t('Personnaliser la barre d’outils Accès rapide…'), onClick: customize },
      ]
    : [
        ...overflow.map(running),
        overflow.length > 0 && null,
        ...COMMON[mode].map(tool => ({ ...toggling(tool, quickLabel(mode, tool)), checked: list.includes(tool) })),
        null,
        { label: t('Autres commandes…'), onClick: customize },
      ];
  const reset = {
    label: t('Rétablir la barre d’origine'),
    disabled: isDefaultQuick(list),
    onClick: () => save(QUICK_DEFAULT),
  };
  return <ContextMenu {...place} items={[...items, reset]} onClose={() => app.set(quickAccessUi, { menu: null })} />;
}
