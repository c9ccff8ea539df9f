import './StampPreview.css';
import { memo } from 'react';
import type { CustomStamp } from '../../../../core/comments/customStamp';
import { hexOf } from '../../../../core/geometry/color';

/** A stamp in a list. Its picture is long, so it is looked at again only for another stamp. */
export const StampPreview = memo(({ stamp: { label, color = [0, 0, 0], image } }: { stamp: CustomStamp }) => {
  if (!image)
    return (
      <span className="stamp-preview" style={{ color: hexOf(color) }}>
        {label}
      </span>
    );
  const type = image.format === 'png' ? 'png' : 'jpeg';
  return <img className="stamp-preview" src={`data:image/${type};base64,${image.base64}`} alt={label} />;
});
