import type { NamedTemplate } from '../../../core/decorations/namedTemplate';
import { isRecord } from '../../../shared/json';
import { namedShelf } from '../storage/shelf';

/** The templates of a dialog, on this workstation. `readValue` completes what an older version has saved. */
export const namedTemplates = <Value>(key: string, readValue: (stored: unknown) => Value | undefined) =>
  namedShelf(key, (stored): NamedTemplate<Value> | undefined => {
    const { name, value } = isRecord(stored) ? stored : {};
    const read = readValue(value);
    return typeof name === 'string' && read !== undefined ? { name, value: read } : undefined;
  });
