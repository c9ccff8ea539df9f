import './textEditing.css';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { t } from '../../i18n';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { frameOf } from './ParagraphFrame';

/** In the place of a text whose letters are being recognised. */
export const AwaitedText = ({ frame, block }: { frame: PageFrame; block: TextBlock }) => (
  <p className="paragraph-awaited" role="status" style={frameOf(frame, { block, box: block.bbox }).style}>
    {t('Lecture du texte…')}
  </p>
);
