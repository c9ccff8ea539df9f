/*
 * Adapts the added text being typed to the set of methods a typed box works with. Reads take the
 * present step of the typing history from the `objectsUi` slice; writes go through the functions
 * of `typeText`, which put a new history into that slice. The returned object keeps no text of its
 * own, so it needs no renewal after a step.
 */
import { objectsUi } from '../../../state/addedObjects';
import { clauseWith, copyAdded, looksInAdded } from '../../../state/typing/copiedClause';
import type { AppWindow } from '../../../window/appWindow';
import type { BoxText } from '../../kit/typedBox/followBox';
import { leaveByKey } from '../../kit/typedBox/leaveByKey';
import { formatTyped, selectTyped, stepBack, typedLook, typeText } from './typeText';

/** The added text that is being typed, as the text of its box. */
export function textBox(app: AppWindow): BoxText {
  // Read anew at each call, since every edit replaces the typed object; a value kept from the
  // creation of the box would go stale.
  const typed = () => app.get(objectsUi).typed;
  return {
    present() {
      const { object, selected } = typed()?.history.present ?? {};
      return object && selected && { text: object.text, selected };
    },
    select: selected => selectTyped(app, selected),
    type: (span, text) => typeText(app, span, text),
    paste(span, data) {
      // Line ends of all kinds become one `\n`: "a\r\nb" is three letters, not four.
      const text = data.getData('text/plain').replace(/\r\n?/g, '\n');
      // With a clause, its text and looks go in together. Without one, the looks are undefined and
      // `typeText` gives the plain text the style of the typing.
      const clause = clauseWith(app, text);
      typeText(app, span, clause?.text ?? text, clause && looksInAdded(clause));
    },
    copy([start, end], data) {
      const { object } = typed()?.history.present ?? {};
      if (!object) return;
      data.setData('text/plain', copyAdded(app, object, [start, end]));
    },
    toggle(format) {
      const present = typed();
      if (!present) return;
      const look = typedLook(present);
      if (format !== 'sup' && format !== 'sub') return formatTyped(app, { [format]: !look[format] });
      // The two scripts exclude each other: on raised letters, 'sup' clears the script, while
      // 'sub' changes it from 'super' to 'sub'.
      const script = format === 'sup' ? 'super' : 'sub';
      formatTyped(app, { script: look.script === script ? undefined : script } as Parameters<typeof formatTyped>[1]);
    },
    step: step => stepBack(app, step),
    takeKey: press => leaveByKey(app, press),
  };
}
