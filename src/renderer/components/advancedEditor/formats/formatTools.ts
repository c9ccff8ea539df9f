import { restyleParagraph } from '../target';
import type { EditorTools } from '../tools';

/** What sets whole paragraphs. */
export const formatTools: EditorTools = {
  alignLeft: app => restyleParagraph(app, { align: 'left' }),
  alignCenter: app => restyleParagraph(app, { align: 'center' }),
  alignRight: app => restyleParagraph(app, { align: 'right' }),
  justify: app => restyleParagraph(app, { align: 'justify' }),
};
