/** What each operator of a content does, of a table that names the operators for each effect. */
export const effectsOf = <Effect extends string>(
  operators: Readonly<Record<Effect, readonly string[]>>,
): ReadonlyMap<string, Effect> =>
  new Map(
    (Object.entries(operators) as [Effect, readonly string[]][]).flatMap(([effect, ops]) =>
      ops.map(op => [op, effect] as const),
    ),
  );
