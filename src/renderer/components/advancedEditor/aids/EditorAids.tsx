/*
 * Draws up to three aids over a page: grid and baselines by preference, paragraph marks by a
 * switch in `editorUi`. The latter two need the page's text blocks and are left out until these
 * are read. The blocks are also noted in the shared state, whether or not an aid is on. Positions
 * start in page coordinates and go through `toLayer` to reach the layer.
 */
import './editorAids.css';
import { useEffect } from 'react';
import { applyMatrix, transformRect } from '../../../../core/document/geometry';
import type { TextBlock } from '../../../../core/text/textBlocks';
import { editOf } from '../../../pdf/editing/pageEditing';
import { advancedPrefs, gridStep } from '../../../state/advancedEditor/advancedPrefs';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { noteParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { viewAids } from '../../../state/viewer/viewAids';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageFrame';
import { useBlocks } from '../../textEditing/useBlocks';
import { useEditedBoxes } from '../../textEditing/useEditedBoxes';
import { Grid } from '../../viewAids/ViewAidsLayer';

/** What helps to write and to place, over a page. The pointer doesn't meet it. */
export function EditorAids({ frame }: { frame: PageFrame }) {
  const app = useAppWindow();
  const prefs = useSlice(advancedPrefs);
  const marks = useSlice(editorUi, ui => ui.marks);
  const gridColor = useSlice(viewAids, aids => aids.gridColor);
  const blocks = useBlocks(frame);
  const { page, width, height, scale } = frame;
  const { sourceId, pageIndex } = page;
  // Stands outside the conditions below, so the paragraphs are noted even with all aids off.
  useEffect(() => {
    if (blocks) noteParagraphs(app, { sourceId, pageIndex }, blocks);
  }, [app, sourceId, pageIndex, blocks]);
  return (
    <div className="editor-aids" aria-hidden="true">
      {prefs.grid && (
        <Grid
          aids={{ gridStep: gridStep(prefs), gridDivisions: 1, gridColor }}
          width={width}
          height={height}
          scale={scale}
        />
      )}
      {prefs.baselines && blocks && <Baselines frame={frame} blocks={blocks} />}
      {marks && blocks && <Marks frame={frame} blocks={blocks} />}
    </div>
  );
}

/**
 * The blocks are required here: the parent renders these aids only once it has them.
 */
interface TextAidProps {
  frame: PageFrame;
  blocks: readonly TextBlock[];
}

/** Those on which the page's letters stand in the file. */
function Baselines({ frame: { width, height, toLayer }, blocks }: TextAidProps) {
  const path = blocks.flatMap(({ lines, angle }) => {
    // The direction of the lines as a vector of length 1, from an angle in degrees: 0 gives (1,
    // 0), and 90 gives (0, 1).
    const [across, up] = [Math.cos((angle * Math.PI) / 180), Math.sin((angle * Math.PI) / 180)];
    // This `width` is that of the line, in page units; it hides the width of the layer, which the
    // `svg` below uses.
    return lines.map(({ origin: [x, y], width }) => {
      // The end is found in page coordinates and only then transformed, so a turned page or scale
      // needs no care here. At angle 0, a line from (72, 700) that is 200 wide ends at (272, 700).
      const ends = [applyMatrix(toLayer, [x, y]), applyMatrix(toLayer, [x + across * width, y + up * width])];
      // Each line is a piece of its own, such as `M10.0 20.0L90.0 20.0`, so the joined path has no
      // strokes from one line to the next.
      return `M${ends.map(([left, top]) => `${left.toFixed(1)} ${top.toFixed(1)}`).join('L')}`;
    });
  });
  return (
    <svg aria-hidden="true" className="baselines" width={width} height={height}>
      <path d={path.join('')} />
    </svg>
  );
}

/** Where each paragraph is, and ends. */
function Marks({ frame, blocks }: TextAidProps) {
  const { page, toLayer, scale } = frame;
  // Edits can change the room a paragraph takes, so the boxes measured for them are looked up
  // below.
  const edited = useEditedBoxes(frame);
  return blocks.map(block => {
    const edit = editOf(page, block);
    // A paragraph emptied by its edit gets no mark. One without an edit gives undefined here and
    // keeps its own.
    if (edit?.text === '') return null;
    // The box of the edit comes first; the one read from the file serves for unedited paragraphs
    // and for edits that have no box in the map.
    const [left, top, right, bottom] = transformRect(toLayer, (edit && edited.get(edit)) ?? block.bbox);
    // The font size is scaled like the box, so that the sign grows with the page.
    return (
      <div
        key={block.key}
        className="paragraph-mark"
        style={{ left, top, width: right - left, height: bottom - top, fontSize: block.fontSize * scale }}
      >
        ¶
      </div>
    );
  });
}
