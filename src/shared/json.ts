// JSON from outside: nothing of its shape can be taken for granted.

/** Undefined for what is no JSON. */
export function parseJson(text: string | undefined): unknown {
  try {
    return text === undefined ? undefined : JSON.parse(text);
  } catch {
    return undefined;
  }
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const textOrNone = (value: unknown) => (typeof value === 'string' && value ? value : undefined);

/** A line from elsewhere that names something: it must neither turn round what stands beside it, nor push it out of sight. */
export const lineOrNone = (value: unknown, longest = 200) =>
  (typeof value === 'string' &&
    value
      .replace(/[\s\p{Cc}\u202a-\u202e\u2066-\u2069]+/gu, ' ')
      .trim()
      .slice(0, longest)) ||
  undefined;

export type Check = (value: unknown) => boolean;

export const oneOf =
  (values: readonly unknown[]): Check =>
  value =>
    values.includes(value);

export const between =
  (least: number, most: number): Check =>
  value =>
    typeof value === 'number' && value >= least && value <= most;

/** A record of settings. A field takes its default unless it has the default's type and passes its check. */
export function readFields<Fields extends object>(
  stored: unknown,
  defaults: Fields,
  checks: { [Key in keyof Fields]?: Check } = {},
): Fields {
  const fields = Object.entries(defaults).map(([key, usual]) => {
    const value = isRecord(stored) ? stored[key] : undefined;
    const isSound = typeof value === typeof usual && (checks[key as keyof Fields]?.(value) ?? true);
    return [key, isSound ? value : usual];
  });
  return Object.fromEntries(fields);
}
