import { reachable, usableControls } from '../kit/keys/focus';

/** The parts of the window, each with the controls that it offers the focus, the best first. */
const ZONES = [
  ['.ribbon', '.ribbon-tab.active, .ribbon-show'],
  ['.side-rail', '[aria-pressed="true"]', 'button'],
  ['.workspace > .panel', ':is(button, input, [tabindex="0"]):not(.panel-title *)', 'button'],
  ['.workspace > main', '.viewer'],
  ['.advanced-body > .viewer-frame', '[contenteditable]', '.viewer'],
  ['.advanced-panel', '[aria-selected="true"]'],
  ['.traces-window', 'button'],
  ['.status-bar', 'button, input'],
] as const;

/** To the next part of the window that is shown, or the one before. */
export function focusZone(step: 1 | -1) {
  const zones = ZONES.flatMap(([selector, ...controls]) => {
    const [zone] = reachable(selector);
    const [target] = controls.flatMap(control => usableControls(zone, control));
    return zone && target ? { zone, target } : [];
  });
  const at = zones.findIndex(({ zone }) => zone.contains(document.activeElement));
  const next = at < 0 ? Math.min(step, 0) : (at + step) % zones.length;
  zones.at(next)?.target.focus({ preventScroll: true, focusVisible: true });
}
