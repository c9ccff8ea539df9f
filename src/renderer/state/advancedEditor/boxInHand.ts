import type { Cell, ExtraBox } from '../../../core/advancedEditor/additions/advancedExtras';
import type { TypedBoxKind } from '../../../core/advancedEditor/layout/typedPart';
import { defineSlice, derive } from '../../window/slices';
import type { Span, TypedHistory } from '../typing/typedHistory';

/** An added text box or a cell of a table, while it is being typed. */
export interface TypedBox extends TypedHistory<{ box: TypedBoxKind; selected: Span }, never> {
  /** As the document has it; the same until the typing ends. */
  before: TypedBoxKind;
  /** Of a table. */
  cell?: Cell | undefined;
  /** Where the pointer has opened it, in the window: the caret goes there. */
  pressed?: Pick<MouseEvent, 'clientX' | 'clientY'> | undefined;
}

/** What is being done to an added box. The document gets it at the end, as one step. */
export const boxInHand = defineSlice({
  typed: null as TypedBox | null,
  /** As it is becoming. */
  dragged: null as ExtraBox | null,
});

export const typedBox = derive(
  ({ get }) => [get(boxInHand).typed],
  typed => typed?.history.present.box ?? null,
);

/** The box that is typed or dragged: it is drawn over its page, and no longer on it. */
export const heldBox = derive(
  ({ get }) => [get(boxInHand).dragged, get(typedBox)],
  (dragged, typed): ExtraBox | null => dragged ?? typed,
);
