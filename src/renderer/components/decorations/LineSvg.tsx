import './decorations.css';
import { lineRuns, type PlacedLine } from '../../../core/decorations/placeDecorations';
import { TextRunSvg } from '../kit/pageLayers/TextRunSvg';

/** A line of text where y goes upwards. */
export const LineSvg = (line: PlacedLine) => (
  <g className="decoration-line" transform="scale(1 -1)">
    {lineRuns(line).map(run => (
      <TextRunSvg key={run.x} {...run} y={-run.y} />
    ))}
  </g>
);
