import type { RenderPrefs } from '../../state/viewer/renderPrefs';

/** Makes one context ignore the line widths and the smoothing of images that a drawing asks for, or obey again. */
export function tuneContext(context: CanvasRenderingContext2D, { thinLines, smoothImages }: RenderPrefs) {
  const usual = Object.getPrototypeOf(context);
  function hold(property: keyof CanvasRenderingContext2D, isHeld: boolean, value: () => unknown) {
    Reflect.deleteProperty(context, property);
    if (!isHeld) return;
    Object.defineProperty(context, property, {
      configurable: true,
      get: () => Reflect.get(usual, property, context),
      set: () => Reflect.set(usual, property, value(), context),
    });
  }
  hold('lineWidth', thinLines, () => {
    const { a, b } = context.getTransform();
    return 1 / (Math.hypot(a, b) || 1);
  });
  hold('imageSmoothingEnabled', !smoothImages, () => false);
  context.imageSmoothingEnabled = smoothImages;
}
