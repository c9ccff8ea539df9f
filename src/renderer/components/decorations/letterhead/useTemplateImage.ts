import { useEffect, useState } from 'react';
import type { Overlay } from '../../../../core/decorations/overlays';
import { overlayImage, type TemplateImage } from '../../../pdf/overlayPreview';

/** The one before stays until the next is there; nothing for a page that can't be drawn. */
export function useTemplateImage(
  template: Pick<Overlay, 'bytes' | 'pageIndex'> | null,
  scale?: number,
): TemplateImage | undefined {
  const { bytes, pageIndex } = template ?? {};
  const [drawn, setDrawn] = useState<{ bytes: Uint8Array; image: TemplateImage }>();
  useEffect(() => {
    if (!bytes || pageIndex === undefined) return;
    let isLate = false;
    overlayImage({ bytes, pageIndex }, pageIndex, scale).then(
      image => isLate || setDrawn({ bytes, image }),
      () => isLate || setDrawn(undefined),
    );
    return () => {
      isLate = true;
    };
  }, [bytes, pageIndex, scale]);
  return drawn && drawn.bytes === bytes ? drawn.image : undefined;
}
