/** Where the pixels of a PNG file's next rows lie in the picture. */
interface Pass {
  column: number;
  row: number;
  columnStep: number;
  rowStep: number;
}

const WHOLE: readonly Pass[] = [{ column: 0, row: 0, columnStep: 1, rowStep: 1 }];
/** Of interlaced files, which show the whole picture coarsely first (ISO 15948, 8.2). */
const ADAM7: readonly Pass[] = [
  { column: 0, row: 0, columnStep: 8, rowStep: 8 },
  { column: 4, row: 0, columnStep: 8, rowStep: 8 },
  { column: 0, row: 4, columnStep: 4, rowStep: 8 },
  { column: 2, row: 0, columnStep: 4, rowStep: 4 },
  { column: 0, row: 2, columnStep: 2, rowStep: 4 },
  { column: 1, row: 0, columnStep: 2, rowStep: 2 },
  { column: 0, row: 1, columnStep: 1, rowStep: 2 },
];

/** With the size of each. A small picture has no pixels for some of them, which are left out. */
export const pngPasses = (width: number, height: number, pixelBits: number, isInterlaced: boolean) =>
  (isInterlaced ? ADAM7 : WHOLE)
    .map(pass => ({
      ...pass,
      columns: Math.ceil((width - pass.column) / pass.columnStep),
      rows: Math.ceil((height - pass.row) / pass.rowStep),
    }))
    .filter(({ columns, rows }) => columns > 0 && rows > 0)
    .map(pass => ({ ...pass, rowBytes: Math.ceil((pass.columns * pixelBits) / 8) }));

export type PngPass = ReturnType<typeof pngPasses>[number];

/** Of their rows, each of which begins with its filter. */
export const lengthOfPasses = (passes: readonly PngPass[]) =>
  passes.reduce((length, { rows, rowBytes }) => length + rows * (1 + rowBytes), 0);
