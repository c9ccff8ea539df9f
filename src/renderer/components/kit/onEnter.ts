import type { KeyboardEvent } from 'react';

/** The `onKeyDown` of a field that Enter answers. A key that is still held from the last question does not count. */
export const onEnter = (answer: () => void) => (press: KeyboardEvent) => {
  if (press.key !== 'Enter' || press.repeat || press.nativeEvent.isComposing) return;
  press.preventDefault();
  answer();
};
