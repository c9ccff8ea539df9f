import type { Session } from '../protocol/protocol';
import type { CallFrame } from '../protocol/protocolCommands';

/** Reads the script's call stack, also from a page that does not answer. Empty when there is none in time. */
export function callStackReader(session: Session) {
  const addresses = new Map<string, string>();
  let receive: ((frames: CallFrame[]) => void) | null = null;
  let asked = false;
  session.on('Debugger.scriptParsed', ({ scriptId, url }) => {
    // Without what follows a page's address: it holds the key of the view.
    if (url) addresses.set(scriptId, url.replace(/[?#].*/, ''));
  });
  session.on('Debugger.paused', ({ reason, callFrames }) => {
    // The browser pauses a page by itself before its memory runs out. Only once it goes on does its process end.
    const isFull = reason === 'OOM';
    if (!asked && !isFull) return;
    // A pause that comes too late ends as well: the page would stand still for ever.
    session.tell('Debugger.resume');
    if (isFull) return;
    asked = false;
    receive?.(callFrames);
  });

  const describe = ({ functionName, location }: CallFrame) => {
    const address = addresses.get(location.scriptId);
    // The shell's own questions to the page have neither name nor place.
    if (!functionName && !address) return [];
    const { lineNumber, columnNumber = 0 } = location;
    return `    at ${functionName || '(anonyme)'} (${address ?? ''}:${lineNumber + 1}:${columnNumber + 1})`;
  };

  return (limitMs: number) =>
    new Promise<string>(resolve => {
      const finish = (frames: CallFrame[]) => {
        clearTimeout(limit);
        receive = null;
        resolve(frames.flatMap(describe).join('\n'));
      };
      const limit = setTimeout(finish, limitMs, []);
      receive = finish;
      asked = true;
      session.tell('Debugger.pause');
    });
}
