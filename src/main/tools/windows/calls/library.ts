import koffi from 'koffi';

/** A function of Windows whose declaration names its values. */
export type WindowsCall = (...given: unknown[]) => number;

type Library = ReturnType<typeof koffi.load>;

const opened = new Map<string, Library>();

/** A library of Windows, `crypt32.dll` for example. */
export function library(name: string): Library {
  const known = opened.get(name);
  if (known) return known;
  const loaded = koffi.load(name);
  opened.set(name, loaded);
  return loaded;
}
