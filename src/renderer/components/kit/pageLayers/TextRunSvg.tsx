import { use, useEffect, useState } from 'react';
import { cssFamily } from '../../../../core/addedObjects/cssFamily';
import type { PlacedRun } from '../../../../core/addedObjects/placeText';
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import type { TextSpan, TextStyle } from '../../../../core/textStyle/textStyle';
import { whenFound } from '../whenFound';
import { ShownColors } from './readingColors';

/** What one font draws of a text that the editor adds, as its file will show it. Its place goes downwards. */
export function TextRunSvg({ text, x, y, size, width, foreign, style }: PlacedRun) {
  const { shown } = use(ShownColors);
  const { family, bold, italic, color, charSpacing, hScale = 100, outline, outlineColor } = style;
  const isHollow = outline && !outlineColor;
  const wide = hScale / 100;
  return (
    <text
      transform={`matrix(${[wide, 0, 0, 1, x, y]})`}
      fill={isHollow ? 'none' : shown(color)}
      stroke={outline ? shown(outlineColor ?? color) : 'none'}
      strokeWidth={Math.max(0.3, size * 0.04)}
      fontFamily={cssFamily(family)}
      fontSize={size}
      fontWeight={bold ? 700 : undefined}
      fontStyle={italic ? 'italic' : undefined}
      letterSpacing={charSpacing}
      // The screen has these letters in a font of its own.
      {...(foreign && { textLength: width / wide, lengthAdjust: 'spacingAndGlyphs' })}
    >
      {text}
    </text>
  );
}

/** Another value once the installed families of a text can be measured. */
export function useFaces(style: TextStyle | null | undefined, spans?: readonly TextSpan[]) {
  const [faces, setFaces] = useState<unknown>();
  useEffect(() => {
    if (!style) return;
    return whenFound(loadFaces(style, spans), loaded => loaded.length && setFaces(loaded));
  }, [style, spans]);
  return faces;
}
