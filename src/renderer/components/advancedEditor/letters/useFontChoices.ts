import { useEffect, useMemo, useState } from 'react';
import { fontFamilyName, spacedFontName } from '../../../../core/pdfFonts/fontNames';
import type { EditStyle } from '../../../../core/text/edits/textEdit';
import type { StylePatch } from '../../../../core/textStyle/textSpans';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { anchorPage } from '../../../state/advancedEditor/editorUi';
import { sourceLookup } from '../../../state/document/document';
import { listFonts, textStyles } from '../../../state/typing/textStyles';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { whenFound } from '../../kit/whenFound';

const keyOf = (name: string) => name.replace(/\s/g, '').toLowerCase();

/**
 * The fonts that letters can get: those of the page in which one writes, as far as this computer doesn't have them, and
 * the installed ones. A text can't be written in the font of another page, which may lack its letters.
 */
export function useFontChoices() {
  const app = useAppWindow();
  const installed = useSlice(textStyles, ({ installed }) => installed);
  useEffect(() => void listFonts(app), [app]);

  const page = useSlice(anchorPage);
  const source = useSlice(sourceLookup)(page?.sourceId ?? '');
  const pageIndex = page?.pageIndex ?? 0;
  const [names, setNames] = useState<readonly string[]>([]);
  useEffect(
    () =>
      source &&
      whenFound(pageTextBlocks(source, pageIndex), blocks =>
        setNames([
          ...new Set(blocks.flatMap(({ spans }) => spans.map(({ fontName }) => fontFamilyName(fontName))).sort()),
        ]),
      ),
    [source, pageIndex],
  );

  return useMemo(() => {
    const others = new Set(['', 'helvetica', 'times', 'courier', ...installed.map(keyOf)]);
    const ofPage = new Map(names.filter(name => !others.has(keyOf(name))).map(name => [spacedFontName(name), name]));
    const change = (family: string): StylePatch<EditStyle> => {
      const fontName = ofPage.get(family);
      return fontName ? { family: undefined, fontName } : { family, fontName: undefined };
    };
    return { installed, ofPage: [...ofPage.keys()], change };
  }, [installed, names]);
}

export type FontChoices = ReturnType<typeof useFontChoices>;
