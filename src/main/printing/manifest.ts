/** A sheet that lies in a file. Sizes are those of the paper, in inches. */
export interface SheetFile {
  file: string;
  width: number;
  height: number;
  /** The tray that it comes from; empty where the printer chooses. */
  source: string;
}

/** The list of a print's sheets for the helper program, a line for each: see the README of `tools`. */
export const manifest = (sheets: readonly SheetFile[]) => sheets.map(manifestLine).join('\r\n');

const manifestLine = ({ file, width, height, source }: SheetFile) =>
  [oneField(file), width.toFixed(4), height.toFixed(4), oneField(source)].join('\t');

const oneField = (text: string) => text.replace(/[\t\r\n]+/g, ' ');

export const readManifest = (text: string): SheetFile[] =>
  text.split('\r\n').map(line => {
    const [file = '', width, height, source = ''] = line.split('\t');
    return { file, width: Number(width), height: Number(height), source };
  });
