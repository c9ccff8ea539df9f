import { postMessage } from '../../../system/windows/anyWindow';

/** A message of the core to its icons. */
export type IconRequest =
  | { icon: number; tooltip: string; menu: MenuEntry[] }
  /** Takes the icon away. */
  | { icon: number; menu?: undefined }
  | { notice: number; title: string; text: string };

export interface MenuEntry {
  id: number;
  /** Empty for a separator. */
  label: string;
  enabled: boolean;
}

/** Tells the window that a request waits for it. */
export const REQUEST = 0x8000;

/** Sends a message that says nothing more, and does not wait. */
export const wake = (window: number, message: number) => void postMessage(window, message, 0, 0);
