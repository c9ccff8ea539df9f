type Creator = (files: readonly Uint8Array[], ...values: never[]) => Promise<unknown>;

/** What the worker makes of files, each by a module that comes with its first use. */
export const creators = {
  textToPdf: async (_files, text: string, title: string) =>
    (await import('../../../core/creation/textToPdf')).textToPdf(text, title),
  xpsToPdf: async ([file = new Uint8Array()], title: string) =>
    (await import('../../../core/xps/xpsToPdf')).xpsToPdf(file, title),
} satisfies Record<string, Creator>;

export type Creators = typeof creators;
