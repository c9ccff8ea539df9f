import type { ComponentProps, PointerEvent } from 'react';

interface GripProps extends ComponentProps<'div'> {
  onPress(press: PointerEvent<HTMLElement>): void;
}

/** Something small that is dragged. What lies below notices nothing of it. */
export function Grip({ onPress, ...rest }: GripProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: comments have their keys in the panel
    <div
      {...rest}
      onPointerDown={press => {
        if (press.button !== 0) return;
        press.stopPropagation();
        press.currentTarget.setPointerCapture(press.pointerId);
        onPress(press);
      }}
      onMouseDown={press => press.preventDefault()}
      onClick={click => click.stopPropagation()}
    />
  );
}
