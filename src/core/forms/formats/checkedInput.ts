/** The answer to keep of what was typed, or why there is none. */
export type CheckedInput = { ok: true; value: string } | { ok: false; message: string };

export const accept = (value: string): CheckedInput => ({ ok: true, value });
export const refuse = (message: string): CheckedInput => ({ ok: false, message });
