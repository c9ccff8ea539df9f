import type { NoteIcon } from './commentFormat';

/** The drawing of each icon in a box of 20 × 20 with y downwards: a stroke over the badge of its note. */
export const NOTE_ICON_PATHS: Readonly<Record<NoteIcon, string>> = {
  Note: 'M4 6 L16 6 M4 10 L16 10 M4 14 L12 14',
  Comment: 'M4 5 L16 5 L16 13 L9 13 L6 16 L6 13 L4 13 Z',
  Key: 'M7 6 C4 6 4 11 7 11 C10 11 10 6 7 6 Z M9.5 9.5 L16 15 M13 12.5 L11.5 14 M15 14 L13.5 15.5',
  Tag: 'M4 4 L10 4 L16 10 L10 16 L4 10 Z M7 7 L7.5 7',
  Speaker: 'M4 8 L7 8 L11 5 L11 15 L7 12 L4 12 Z M13 7 C15 9 15 11 13 13',
  Graph: 'M4 16 L16 16 M6 16 L6 11 M10 16 L10 6 M14 16 L14 9',
  Paragraph: 'M11 4 L11 16 M14 4 L14 16 M14 4 L9 4 C5 4 5 10 9 10 L11 10',
  NewParagraph: 'M10 3 L5 9 L15 9 Z M10 11 L10 17 M13 11 L13 17 M13 11 L9 11 C7 11 7 14 9 14 L10 14',
  Paperclip: 'M13 6 L13 13 C13 17 7 17 7 13 L7 5 C7 2 11 2 11 5 L11 12 C11 14 9 14 9 12 L9 6',
  Insert: 'M4 15 L10 5 L16 15',
  Help: 'M7 7 C7 3 13 3 13 7 C13 9 10 9 10 11 L10 12 M10 15 L10 16',
};
