/*
 * Gives the zoom as buttons, a slider, a field and a context menu. All of them speak in whole
 * percent, and the slider, the field and the menu's presets change it through `setPercent`, which
 * turns to the editor when one is shown and to the view otherwise. The new scale then comes back
 * through the state and is shown by the slider and the field alike.
 */
import { type KeyboardEvent, useState } from 'react';
import { parseZoomPercent, zoomLabel } from '../../../core/viewer/zoom';
import { COMMANDS, type CommandId } from '../../commands';
import { t } from '../../i18n';
import { shownEditor } from '../../state/frame/frame';
import { pressedCommands } from '../../state/frame/pressedCommands';
import { viewScale, zoomTo } from '../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { CommandButton } from '../kit/controls/CommandButton';
import { selectOnEntry } from '../kit/keys/focus';
import { ContextMenu } from '../kit/menus/Menu';

/**
 * In percent, like the slider, and within its range of 10 to 400.
 */
const ZOOM_PRESETS = [25, 50, 75, 100, 125, 150, 200, 300, 400];
const FITS = ['zoomWidth', 'zoomPage', 'zoomHeight'] as const;
const LAYOUTS = ['layoutSingle', 'layoutContinuous', 'layoutTwo', 'layoutTwoContinuous', 'coverPage'] as const;

export function ZoomControls() {
  const app = useAppWindow();
  const editor = useSlice(shownEditor);
  // The editor's scale goes before the view's. A fitted scale of 0.8333 is shown as 83.
  const percent = useSlice(viewScale, scale => Math.round((editor?.scale ?? scale) * 100));
  const [menu, setMenu] = useState<{ x: number; y: number } | null>(null);
  // Scales are fractions: 150 percent is passed on as 1.5.
  const setPercent = (percent: number) => (editor ? editor.zoomTo(percent / 100) : zoomTo(app, percent / 100));

  const entry = (id: CommandId) => ({
    label: COMMANDS[id].label,
    disabled: !app.enabled(id),
    onClick: () => app.command(id),
  });

  return (
    <fieldset
      aria-label={t('Zoom')}
      onContextMenu={click => {
        // Keeps the browser's own menu from opening over this one.
        click.preventDefault();
        setMenu({ x: click.clientX, y: click.clientY + 8 });
      }}
    >
      <ZoomButton id="zoomWidth" />
      <ZoomButton id="zoomPage" />
      <ZoomButton id="twoPages" />
      <ZoomButton id="fullScreen" />
      <ZoomButton id="zoomOut" />
      <input
        type="range"
        aria-label={t('Zoom')}
        aria-valuetext={zoomLabel(percent)}
        min={10}
        max={400}
        step={5}
        value={percent}
        onChange={event => setPercent(event.target.valueAsNumber)}
        // After a drag the keys go to the document again.
        onPointerUp={event => event.currentTarget.blur()}
      />
      <ZoomButton id="zoomIn" />
      <ZoomBox percent={percent} onChange={setPercent} />
      {menu && (
        <ContextMenu
          {...menu}
          above
          items={[
            ...ZOOM_PRESETS.map(preset => ({ label: zoomLabel(preset), onClick: () => setPercent(preset) })),
            null,
            ...FITS.map(entry),
            null,
            ...LAYOUTS.map(id => ({ ...entry(id), checked: !editor && app.get(pressedCommands)(id) })),
          ]}
          onPointerLeave={() => setMenu(null)}
          onClose={() => setMenu(null)}
        />
      )}
    </fieldset>
  );
}

function ZoomButton({ id }: { id: CommandId }) {
  const isPressed = useSlice(pressedCommands, isPressed => isPressed(id));
  // The controls tell of the view behind the editor.
  const isHere = !useSlice(shownEditor);
  // Undefined leaves the attribute out, whereas `false` would announce a button that is not
  // pressed.
  return <CommandButton compact command={id} aria-pressed={isHere ? isPressed : undefined} />;
}

function ZoomBox({ percent, onChange }: { percent: number; onChange(percent: number): void }) {
  // Null stands for no draft, and the field then follows the real zoom. An emptied field is a
  // draft too, which is why `??` is used below: `||` would put the percentage back at once.
  const [draft, setDraft] = useState<string | null>(null);
  function takeKey(press: KeyboardEvent<HTMLInputElement>) {
    if (press.key !== 'Enter' && press.key !== 'Escape') return;
    // Escape gives `false`, so it leaves the zoom alone, as does an entry that parses to nothing.
    const typed = press.key === 'Enter' && parseZoomPercent(press.currentTarget.value);
    if (typed) onChange(typed);
    press.preventDefault();
    // Leaving the field drops the draft through `onBlur`. After Enter it shows the zoom that was
    // really reached, and after Escape the one that held before.
    press.currentTarget.blur();
  }
  return (
    <input
      className="zoom-percent"
      aria-label={t('Pourcentage de zoom (Entrée pour l’appliquer)')}
      title={t('Saisir un pourcentage puis Entrée ; clic droit : valeurs et dispositions')}
      value={draft ?? zoomLabel(percent)}
      onFocus={selectOnEntry}
      onChange={event => setDraft(event.target.value)}
      onKeyDown={takeKey}
      onBlur={() => setDraft(null)}
    />
  );
}
