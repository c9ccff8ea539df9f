/** The same for each spelling of a whole path: Windows takes small letters for capitals. */
export const pathKey = (path: string) => (process.platform === 'win32' ? path.toLowerCase() : path);
