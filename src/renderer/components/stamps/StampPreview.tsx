import './StampPreview.css';
import { hexOf } from '../../../core/document/color';
import { t } from '../../i18n';
import type { StampChoice } from '../../state/ribbonInputs';

/** A stamp in a list. */
export function StampPreview({ stamp: { label, color = [0, 0, 0], image } }: { stamp: Omit<StampChoice, 'id'> }) {
  if (!image)
    return (
      <span className="stamp-preview" style={{ color: hexOf(color) }}>
        {t(label)}
      </span>
    );
  const type = image.format === 'png' ? 'png' : 'jpeg';
  return <img className="stamp-preview" src={`data:image/${type};base64,${image.base64}`} alt={t(label)} />;
}
