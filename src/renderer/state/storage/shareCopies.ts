import { allOff } from '../../../shared/signal';
import type { AppWindow } from '../../window/appWindow';
import { type Slice, watch } from '../../window/slices';

interface Clipboard<State, Copies, Told> {
  /** The name under which the pages tell each other. */
  channel: string;
  state: Slice<State>;
  copiesIn(state: State): Copies;
  /** A page that starts is told of no empty clipboard: another tab may answer it, too. */
  isEmpty(copies: Copies): boolean;
  tell(copies: Copies): Told;
  hear(told: Told): State;
  /** Something was copied in this tab. */
  onCopied?(copies: Copies): void;
}

/**
 * Makes one clipboard for all tabs. Nothing is stored: their pages tell each other, and a page that starts asks the
 * others.
 */
export function shareCopies<State extends object, Copies, Told>(
  app: AppWindow,
  { channel: name, state, copiesIn, isEmpty, tell, hear, onCopied }: Clipboard<State, Copies, Told>,
) {
  const channel = new BroadcastChannel(name);
  let heard = copiesIn(app.get(state));

  channel.onmessage = ({ data }: MessageEvent<Told | 'ask'>) => {
    if (data === 'ask') {
      const copies = copiesIn(app.get(state));
      if (!isEmpty(copies)) channel.postMessage(tell(copies));
      return;
    }
    const told = hear(data as Told);
    heard = copiesIn(told);
    app.set(state, told);
  };
  channel.postMessage('ask');
  return allOff(
    watch(app, state, copiesIn, copies => {
      if (copies === heard) return;
      // An empty clipboard is news, too: something else was copied.
      channel.postMessage(tell(copies));
      onCopied?.(copies);
    }),
    () => channel.close(),
  );
}
