import type { KeyboardEvent } from 'react';

/**
 * The `onKeyDown` of a field that Enter answers. A key does not count that is still held from the last question, or that
 * a field within has taken.
 */
export const onEnter = (answer: () => void) => (press: KeyboardEvent) => {
  if (press.key !== 'Enter' || press.defaultPrevented || press.repeat || press.nativeEvent.isComposing) return;
  press.preventDefault();
  answer();
};
