import type { StatusArea } from '../../system/statusIcon/statusIcon';

interface Needs {
  profile: string;
  status: StatusArea;
  /** Prints are received. */
  isWatching(): boolean;
  /** Brings a window forward, or opens one. */
  showProgram(): void;
  openInbox(): void;
  quit(): void;
}

/** Whether the program stays without a window, ready for prints, and how the user sees that. */
export function createResidentMode({ isWatching }: Needs) {
  const isOn = true;
  return {
    residentEnabled: () => isOn,
    async setResident(_on: boolean) {},
    /** Whether it stays now. */
    keepAlive: () => isOn && isWatching(),
    /** The icon and the start with the system follow what is there. */
    refresh() {},
  };
}
