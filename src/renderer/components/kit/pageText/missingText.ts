// Text is laid on pages after their pictures, and on those of a long selection one by one: it may be selected before it
// is there.
import { type Off, Signal } from '../../../../shared/signal';
import { t } from '../../../i18n';
import { setNotice } from '../../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { rangeOn } from './selectedText';

interface Missing {
  layer: Element;
  isUnreadable: boolean;
}

const missing = new Set<Missing>();
const changed = new Signal();

/** The layer of a page has not got its text yet, until `end`; or can't get it. */
export function missText(layer: Element): { end: Off; fail: Off } {
  const entry: Missing = { layer, isUnreadable: false };
  missing.add(entry);
  return {
    end() {
      if (missing.delete(entry)) changed.emit();
    },
    fail() {
      entry.isUnreadable = true;
      changed.emit();
    },
  };
}

/** Of the pages. */
const countSelected = (isUnreadable: boolean) =>
  new Set(
    [...missing].flatMap(entry => (entry.isUnreadable === isUnreadable && rangeOn(entry.layer) ? entry.layer : [])),
  ).size;

/** Some of the selected text is still to come. */
export const isTextAwaited = () => countSelected(false) > 0;

/** Says so when some of the selected text can't be read. */
export function tellUnreadable(app: AppWindow, count = countSelected(true)): boolean {
  if (count) setNotice(app, t('Texte incomplet : celui de {count} page(s) n’a pas pu être lu.', { count }));
  return count > 0;
}

/** Fails when something else is selected meanwhile. */
export async function untilTextIsThere(app: ActionWindow) {
  const step = app.track(t('Lecture du texte'));
  const ends = () => {
    const { anchorNode, anchorOffset, focusNode, focusOffset } = getSelection() ?? {};
    return [anchorNode, anchorOffset, focusNode, focusOffset];
  };
  const selected = ends();
  const total = countSelected(false);
  for (let left = total; left; left = countSelected(false)) {
    step(Math.max(total - left, 0), total);
    await new Promise<void>(resolve => {
      const stop = changed.on(() => {
        stop();
        resolve();
      });
    });
    if (ends().some((end, at) => end !== selected[at])) throw new Error(t('la sélection a changé entre-temps'));
  }
}

/** Does at once what takes the selected text of all pages, or as soon as they have it. */
export async function withWholeText(app: AppWindow, label: string, take: () => unknown) {
  const act = async () => {
    const unreadable = countSelected(true);
    await take();
    // After what the taker says of its success.
    tellUnreadable(app, unreadable);
  };
  if (!isTextAwaited()) return act();
  return app.run(label, app => untilTextIsThere(app).then(act), { isQuick: true });
}
