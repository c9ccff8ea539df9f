/** The last component of a path of any system; the whole text when that is empty. */
export const fileName = (path: string) => path.split(/[\\/]/).at(-1) || path;
