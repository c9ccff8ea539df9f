import type { EditorTools } from '../tools';
import { setAlign } from './alignParagraph';
import { toggleList } from './listMarks';
import { INDENT_STEP, indentBy, openFor } from './setParagraph';

/** What sets whole paragraphs. */
export const formatTools: EditorTools = {
  alignLeft: app => setAlign(app, 'left'),
  alignCenter: app => setAlign(app, 'center'),
  alignRight: app => setAlign(app, 'right'),
  justify: app => setAlign(app, 'justify'),
  bullets: app => toggleList(app, 'bullet'),
  numbering: app => toggleList(app, 'number'),
  indentMore: app => indentBy(app, INDENT_STEP),
  indentLess: app => indentBy(app, -INDENT_STEP),
  paragraph: openFor('paragraph'),
  border: openFor('border'),
};
