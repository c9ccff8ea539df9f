/** Of a tagged table, or of a drawn one. Rows and columns count from 0. */
export interface CellPlace {
  /** The id of its element, or a name for a drawn one. */
  table: string;
  row: number;
  column: number;
  /** How many columns it covers. */
  span: number;
  header: boolean;
  /** Of the whole table. */
  columns: number;
}
