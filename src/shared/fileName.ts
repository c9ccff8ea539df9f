/** The last component of a path of any system; the whole text when there is none. */
export const fileName = (path: string) => path.split(/[\\/]/).findLast(part => part) ?? path;
