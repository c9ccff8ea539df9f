/** For what a user makes himself, such as a plan. It begins with `kind`. */
export const newId = (kind: string) => `${kind}${Date.now().toString(36)}${Math.random().toString(36).slice(2, 6)}`;
