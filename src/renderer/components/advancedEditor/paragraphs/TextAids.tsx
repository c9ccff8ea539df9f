import './TextAids.css';
import { memo } from 'react';
import { applyMatrix, moveAlong, type Point } from '../../../../core/geometry/geometry';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { editOf } from '../../../pdf/editing/pageEditing';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { frameOf } from '../../textEditing/ParagraphFrame';
import { directionsOf, placeText } from '../../textEditing/textPlace';
import type { PlacedText } from '../../textEditing/usePlacedTexts';

interface AidsProps {
  frame: PageFrame;
  placed: readonly PlacedText[];
  /** The paragraph that is being typed: its box has marks of its own. */
  typedKey: string | undefined;
}

/** The lines on which the letters stand, and where each paragraph lies and ends: as far as the user wants to see them. */
export const TextAids = memo(({ frame, placed, typedKey }: AidsProps) => {
  const hasMarks = useSlice(editorUi, ({ marks }) => marks);
  const hasLines = useSlice(advancedPrefs, ({ baselines }) => baselines);
  const texts = placed.filter(({ edit }) => edit?.text !== '');
  return (
    <>
      {hasLines && <Baselines frame={frame} blocks={texts.map(({ block }) => block)} />}
      {hasMarks &&
        texts.map(
          ({ block, box }) =>
            block.key !== typedKey && (
              <div
                key={block.key}
                className="paragraph-outline"
                aria-hidden="true"
                style={{ ...frameOf(frame, { block, box }).style, fontSize: block.fontSize * frame.scale }}
              />
            ),
        )}
    </>
  );
});

function Baselines({ frame, blocks }: { frame: PageFrame; blocks: readonly TextBlock[] }) {
  const { page, toLayer, width, height } = frame;
  const lines = blocks.flatMap(block => {
    const { along } = directionsOf(block);
    const by = movedBy(block, page);
    return block.lines.map(({ origin, width }) => {
      const from: Point = [origin[0] + by[0], origin[1] + by[1]];
      return [from, moveAlong(from, along, width)].map(end => applyMatrix(toLayer, end).map(Math.round).join(' '));
    });
  });
  return (
    <svg className="text-baselines" width={width} height={height} aria-hidden="true">
      <path d={lines.map(([from, to]) => `M${from}L${to}`).join('')} />
    </svg>
  );
}

function movedBy(block: TextBlock, page: PageFrame['page']): Point {
  const edit = editOf(page, block);
  if (!edit) return [0, 0];
  const at = (found: typeof edit) => placeText(block, found).toPage;
  const [now, before] = [at(edit), at({ ...edit, offset: [0, 0], style: {} })];
  return [now[4] - before[4], now[5] - before[5]];
}
