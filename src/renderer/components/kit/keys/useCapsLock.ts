import { type KeyboardEvent, useState } from 'react';

/** Nobody sees in what letters a password is being typed. `watch` goes on what holds its fields. */
export function useCapsLock() {
  const [isOn, setIsOn] = useState(false);
  const look = (press: KeyboardEvent) => {
    const { target } = press;
    setIsOn(target instanceof HTMLInputElement && target.type === 'password' && press.getModifierState('CapsLock'));
  };
  return { isOn, watch: { onKeyDownCapture: look, onKeyUpCapture: look } };
}
