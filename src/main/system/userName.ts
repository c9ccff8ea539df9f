import { userInfo } from 'node:os';

/** The name of the user's account; empty when the system can't tell it. */
export function userName() {
  try {
    return userInfo().username;
  } catch {
    return '';
  }
}
