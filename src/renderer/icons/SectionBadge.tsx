import type { ReactElement } from 'react';
import { Drawing, Published } from './Icon';
import type { PublishedIcon } from './stockIcons';

/** All made for 16 px. */
export const ICONS = {
  file: 'document_text_16_regular',
  pages: 'document_multiple_16_regular',
  folder: 'folder_16_regular',
  attach: 'attach_16_regular',
  gear: 'settings_16_regular',
  save: 'save_16_regular',
  print: 'print_16_regular',
  layout: 'layout_row_two_split_bottom_16_regular',
  lock: 'lock_closed_16_regular',
  pen: 'pen_16_regular',
  badge: 'ribbon_16_regular',
  eye: 'eye_16_regular',
  text: 'text_t_16_regular',
  redact: <path className="solid" d="M2 4h12v3H2Zm0 5h8v3H2Z" />,
  search: 'search_16_regular',
  mail: 'mail_16_regular',
  clock: 'clock_16_regular',
  comment: 'comment_16_regular',
  form: (
    <path d="M4.5 1.5h7a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-7a2 2 0 0 1-2-2v-9a2 2 0 0 1 2-2Zm1 3h5m-5 2h3m-3 3h5v2h-5Z" />
  ),
  stamp: (
    <path d="M6.5 8.5V7c0-1-.8-1.6-.8-3a2.3 2.3 0 0 1 4.6 0c0 1.4-.8 2-.8 3v1.5H12a1.5 1.5 0 0 1 1.5 1.5v1.5h-11V10A1.5 1.5 0 0 1 4 8.5Zm-3 5h9" />
  ),
  convert: 'arrow_swap_16_regular',
  number: 'number_symbol_16_regular',
  person: 'accessibility_16_regular',
  image: 'image_16_regular',
  palette: 'color_16_regular',
  duplex: 'copy_16_regular',
  page: 'document_one_page_16_regular',
  people: 'people_16_regular',
  globe: 'globe_16_regular',
  bolt: 'flash_16_regular',
  marker: 'highlight_16_regular',
  turn: 'arrow_rotate_clockwise_16_regular',
} satisfies Record<string, PublishedIcon | ReactElement>;

/** What stands before a heading. */
export type SectionIcon = keyof typeof ICONS;

export function SectionBadge({ name }: { name: SectionIcon }) {
  const icon = ICONS[name];
  return (
    <span className="section-icon">
      {typeof icon === 'string' ? <Published file={icon} /> : <Drawing grid={16}>{icon}</Drawing>}
    </span>
  );
}
