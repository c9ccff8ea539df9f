import { createContext, useMemo } from 'react';
import { hexOf, type Rgb } from '../../../../core/geometry/color';
import { type Color, lightness, parseColor } from '../../../../core/viewer/pixels/pixels';
import { isDarkInk, mapToTwoTones } from '../../../../core/viewer/pixels/readingColors';
import { useLook } from '../../../pdf/drawing/look';

export interface ReadingColors {
  shown(color: Rgb): string;
  /** Of highlights, through which the text is read. */
  blend: 'multiply' | 'lighten';
}

const OF_THE_DOCUMENT: ReadingColors = { shown: hexOf, blend: 'multiply' };

/** The colours of what is drawn over pages: where those are in reading colours, it follows them. */
export const ShownColors = createContext(OF_THE_DOCUMENT);

export function useReadingColors(): ReadingColors {
  const { colors } = useLook();
  return useMemo(() => {
    const [text, background] = [parseColor(colors?.foreground ?? ''), parseColor(colors?.background ?? '')];
    if (!colors || !text || !background) return OF_THE_DOCUMENT;
    return {
      shown: color => `rgb(${toReadingColor(color, text, background, colors.scope === 'all')})`,
      // Nothing is seen of what is multiplied with black.
      blend: lightness(...background) < 128 ? 'lighten' : 'multiply',
    };
  }, [colors]);
}

function toReadingColor(color: Rgb, text: Color, background: Color, all: boolean) {
  const pixel = Uint8ClampedArray.from([...color.map(part => part * 255), 255]);
  const [r = 0, g = 0, b = 0] = pixel;
  if (!all) return isDarkInk(r, g, b) ? text : [r, g, b];
  mapToTwoTones(pixel, text, background);
  return pixel.slice(0, 3);
}
