import { type ComponentProps, useEffect, useEffectEvent, useRef, useState } from 'react';

interface ColorInputProps extends Omit<ComponentProps<'input'>, 'type' | 'ref' | 'value' | 'onChange'> {
  /** "#rrggbb" */
  value: string;
  onChange(hex: string): void;
}

/** The system's chooser. It gives the colour that is chosen in the end, not each that the pointer passes: one change. */
export function ColorInput({ value, onChange, ...rest }: ColorInputProps) {
  const input = useRef<HTMLInputElement>(null);
  const [passed, setPassed] = useState<string | null>(null);
  const choose = useEffectEvent((hex: string) => {
    setPassed(null);
    onChange(hex);
  });
  useEffect(() => {
    const element = input.current;
    const take = () => element && choose(element.value);
    element?.addEventListener('change', take);
    return () => element?.removeEventListener('change', take);
  }, []);
  return (
    <input
      ref={input}
      type="color"
      value={passed ?? value}
      onChange={({ target }) => setPassed(target.value)}
      {...rest}
    />
  );
}
