/** The last component of a path of any system; the whole text when there is none. */
export const fileName = (path: string) => path.split(/[\\/]/).findLast(part => part) ?? path;

/** What comes before it. A root keeps its separator: "E:" alone does not name that of a drive. */
export const folderOf = (path: string) => path.replace(/[^\\/]*$/, '').replace(/(?<=[^:\\/])[\\/]$/, '');

/** The path of a file in a folder of any system. */
export const pathIn = (folder: string, name: string) =>
  /[\\/]$/.test(folder) ? folder + name : `${folder}${folder.includes('\\') ? '\\' : '/'}${name}`;

/** A file name as a title. */
export const withoutPdf = (name: string) => name.replace(/\.pdf$/i, '');

export const isNamedPdf = ({ name }: { name: string }) => /\.pdf$/i.test(name);
