import { lazy, type MouseEvent, Suspense, useRef, useState } from 'react';
import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import { hasIcon } from '../../icons/Icon';
import { mainArea, shownEditor } from '../../state/frame/frame';
import { quickAccessUi, quickLetters, useQuickAccess } from '../../state/frame/quickAccess';
import { useAppWindow, useCommand, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { Button, type ButtonProps, IconButton } from '../kit/controls/Button';
import { buttonBar, pressable } from '../kit/controls/buttonBar';
import { useMeasure } from '../kit/useMeasure';

/** No start has to load this menu. */
const QuickMenu = lazy(async () => ({ default: (await import('./QuickMenu')).QuickMenu }));

const BUTTON_WIDTH = 32;

/** The buttons that the user has chosen. Those that don't fit come first in the menu of its arrow. */
export function QuickAccessBar() {
  const app = useAppWindow();
  const [row, arrow] = [useRef<HTMLDivElement>(null), useRef<HTMLButtonElement>(null)];
  const mode = useSlice(mainArea) === 'advancedEditor' ? 'advanced' : 'normal';
  const ids = useQuickAccess()[mode];
  const { menu } = useSlice(quickAccessUi);
  const [fitting, setFitting] = useState(Infinity);
  useMeasure(
    () => [row.current],
    () => setFitting(Math.floor((row.current?.clientWidth ?? 0) / BUTTON_WIDTH)),
  );

  function openMenu(click: MouseEvent, id?: string) {
    click.preventDefault();
    click.stopPropagation();
    app.set(quickAccessUi, { menu: { x: click.clientX, y: click.clientY, mode, id } });
  }
  function toggleMenu({ currentTarget }: MouseEvent) {
    const { left: x, bottom: y } = currentTarget.getBoundingClientRect();
    app.set(quickAccessUi, { menu: menu ? null : { x, y, mode } });
  }
  const ToolButton = mode === 'normal' ? QuickCommand : QuickTool;

  return (
    <>
      <div
        className="quick-access"
        role="toolbar"
        aria-label={
          mode === 'normal' ? t("Barre d'outils Accès rapide") : t('Barre d’outils Accès rapide de l’édition avancée')
        }
        {...buttonBar('horizontal')}
        onContextMenu={openMenu}
      >
        <div ref={row}>
          {ids.map((id, index) => (
            <ToolButton
              key={id}
              tool={id}
              kind="plain"
              className={classes('qat-button', index >= fitting && 'qat-overflow')}
              onContextMenu={click => openMenu(click, id)}
            />
          ))}
        </div>
        <IconButton
          ref={arrow}
          icon="chevronDown"
          label={t('Personnaliser la barre d’outils Accès rapide')}
          aria-haspopup="menu"
          aria-expanded={!!menu && !menu.id}
          onClick={toggleMenu}
        />
      </div>
      {menu && (
        <Suspense>
          <QuickMenu {...menu} overflow={ids.slice(fitting)} button={arrow.current} />
        </Suspense>
      )}
    </>
  );
}

function QuickCommand({ tool, ...button }: ButtonProps & { tool: string }) {
  const id = tool as CommandId;
  const { label, title, enabled, run } = useCommand(id);
  return (
    <Button
      {...button}
      icon={hasIcon(id) ? id : undefined}
      aria-label={label}
      title={title}
      {...pressable(enabled, run)}
    >
      {!hasIcon(id) && quickLetters(label)}
    </Button>
  );
}

function QuickTool({ tool, ...button }: ButtonProps & { tool: string }) {
  const app = useAppWindow();
  const { icon, label, description } = useSlice(shownEditor, editor => editor?.tools[tool]) ?? {};
  const isIdle = useSlice(shownEditor, editor => (tool === 'undo' || tool === 'redo') && !editor?.can(tool));
  const run = () => app.get(shownEditor)?.runTool(tool);
  return <Button {...button} icon={icon} aria-label={label} title={description} {...pressable(!isIdle, run)} />;
}
