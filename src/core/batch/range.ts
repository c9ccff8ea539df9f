/** Which pages of a file are worked on, as typed: "3-7, 10-" without "5". */
export interface BatchRange {
  /** All when it is blank. */
  pages: string;
  except: string;
}
