import { hasDoc } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { derive, until } from '../../../window/slices';
import { isModal } from '../../kit/keys/focus';
import { isAtRest } from './openDocuments';

/** In ms. Who types or clicks would answer an offer with what was meant for something else. */
const PAUSE = 1500;

const isWithoutDocument = derive(
  ({ get }) => [get(isAtRest), get(hasDoc)],
  (atRest, has) => atRest && !has,
);

/** For what the program offers by itself: it interrupts nobody who reads, works or answers another question. */
export async function freeMoment(app: AppWindow) {
  do {
    await until(app, isWithoutDocument, without => without);
    await pauseInWork();
  } while (!app.get(isWithoutDocument) || isModal());
}

const pauseInWork = () =>
  new Promise<void>(resolve => {
    const signs = ['keydown', 'pointerdown'];
    const end = () => {
      for (const sign of signs) removeEventListener(sign, wait, true);
      resolve();
    };
    let timer = setTimeout(end, PAUSE);
    function wait() {
      clearTimeout(timer);
      timer = setTimeout(end, PAUSE);
    }
    for (const sign of signs) addEventListener(sign, wait, true);
  });
