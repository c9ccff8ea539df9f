/**
 * Puts a process that has just been created, with all that it will start, behind the pages: they stay fast while it works.
 * On a quiet computer it takes no longer. `isSession` says that it has a session of its own. Threads get the text of this
 * function alone.
 */
export function giveWay(pid: number, isSession = false) {
  const { constants, setPriority } = process.getBuiltinModule('node:os');
  const { writeFileSync } = process.getBuiltinModule('node:fs');
  const priority = constants.priority.PRIORITY_BELOW_NORMAL;
  /** Linux shares the processor out among sessions first: in one of its own, a priority alone changes nothing. */
  function lowerSession() {
    try {
      writeFileSync(`/proc/${pid}/autogroup`, `${priority}`);
    } catch (error) {
      // A user may do this ten times a second. Without such groups there is nothing to do.
      if ((error as NodeJS.ErrnoException).code === 'EAGAIN') setTimeout(lowerSession, 150).unref();
    }
  }
  try {
    setPriority(pid, priority);
  } catch {
    // The process has ended, or gives way already.
  }
  if (isSession && process.platform === 'linux') lowerSession();
}
