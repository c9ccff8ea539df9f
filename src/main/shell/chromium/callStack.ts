import type { Session } from './protocol';
import type { CallFrame } from './protocolCommands';

/** Reads the script's call stack, also from a page that does not answer. Empty when there is none in time. */
export function callStackReader(session: Session) {
  let receive: ((frames: CallFrame[]) => void) | null = null;
  let asked = false;
  session.on('Debugger.paused', ({ callFrames }) => {
    if (!asked) return;
    // Also when it comes too late: the page would stand still for ever.
    session.tell('Debugger.resume');
    asked = false;
    receive?.(callFrames);
  });

  return (limitMs: number) =>
    new Promise<string>(resolve => {
      const finish = (frames: CallFrame[]) => {
        clearTimeout(limit);
        receive = null;
        // The shell's own questions to the page have neither name nor place.
        const ofPage = frames.filter(({ functionName, url }) => functionName || url);
        resolve(ofPage.map(describe).join('\n'));
      };
      const limit = setTimeout(finish, limitMs, []);
      receive = finish;
      asked = true;
      session.tell('Debugger.pause');
    });
}

/** Without what follows a page's address: it holds the key of the view. */
function describe({ functionName, url, location }: CallFrame) {
  const { lineNumber, columnNumber = 0 } = location;
  return `    at ${functionName || '(anonyme)'} (${url.replace(/[?#].*/, '')}:${lineNumber + 1}:${columnNumber + 1})`;
}
