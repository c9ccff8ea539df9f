/** Gives the packed CMap of that file name at once, since text is read without waiting; null when there is none. */
export type CMapSource = (fileName: string) => Uint8Array | null;

/** Where the build puts the rendering engine's CMaps, among the files of the pages. */
export const CMAPS_FOLDER = 'pdfjs/cmaps';

let source: CMapSource | null = null;

/** Each process and worker plugs its own. Without one, fonts that name a CMap other than Identity are unreadable. */
export function setCMapSource(next: CMapSource | null) {
  source = next;
}

export const cmapSource = () => source;
