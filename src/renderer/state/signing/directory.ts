import type { LdapSettings } from '../../../core/signing/directory';
import { readFields } from '../../../shared/json';
import { storedValue } from '../storage/shelf';

/** The directory in which certificates are looked up. */
export const {
  load: loadDirectory,
  useValue: useDirectory,
  change: changeDirectory,
} = storedValue('ostrel.annuaireLdap', (stored): LdapSettings => readFields(stored, { server: '', base: '' }));

/** Keeps the server that was typed. It can be typed again: that is no reason to fail. */
export function keepDirectory(change: Partial<LdapSettings>) {
  try {
    changeDirectory(directory => ({ ...directory, ...change }));
  } catch {
    // See above.
  }
}
