import type { AppWindow } from '../../../window/appWindow';
import { type Drag, followDrag as follow } from '../../kit/gestures/followDrag';
import { pointing } from './pointing';

/** What follows a press on a comment, or on one of its handles. */
export const followDrag = (
  app: AppWindow,
  press: PointerEvent,
  { of, begin, end, ...drag }: Drag & { of?: 'handle' },
) =>
  follow(press, {
    ...drag,
    begin() {
      app.set(pointing, { dragged: of ?? 'comment' });
      begin?.();
    },
    end(release) {
      app.set(pointing, { dragged: null });
      end?.(release);
    },
  });
