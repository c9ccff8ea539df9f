import koffi from 'koffi';

const wtsapi32 = koffi.load('wtsapi32.dll');
const querySession: (server: null, session: number, kind: number, answer: [unknown], bytes: [number]) => boolean =
  wtsapi32.func(
    'bool __stdcall WTSQuerySessionInformationW(void *server, uint32 session, int kind, _Out_ void **answer, _Out_ uint32 *bytes)',
  );
const freeMemory: (memory: unknown) => void = wtsapi32.func('void __stdcall WTSFreeMemory(void *memory)');

const CURRENT_SESSION = 0xffffffff;
/** `WTSSessionInfo`: a WTSINFOW, which has the time of the log-on at this byte. */
const SESSION_INFO = 24;
const LOG_ON_TIME = 200;
/** Windows counts in tenths of a microsecond from 1601. */
const TICKS_PER_MS = 10_000n;
const UNIX_START_MS = 11_644_473_600_000n;

/** When the user has logged on, in ms since 1970; 0 when Windows doesn't say. */
export function windowsLogOnTime(): number {
  const answer: [unknown] = [null];
  if (!querySession(null, CURRENT_SESSION, SESSION_INFO, answer, [0])) return 0;
  const ticks = BigInt(koffi.decode(answer[0], LOG_ON_TIME, 'int64'));
  freeMemory(answer[0]);
  return Math.max(0, Number(ticks / TICKS_PER_MS - UNIX_START_MS));
}
