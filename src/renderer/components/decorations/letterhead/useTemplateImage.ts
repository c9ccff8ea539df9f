/*
 * Draws one page of a template each time its bytes, page or scale change, and keeps the image
 * together with the bytes it came from.
 */
import { useEffect, useState } from 'react';
import type { Overlay } from '../../../../core/decorations/overlays';
import { overlayImage, type TemplateImage } from '../../../pdf/pictures/overlayPreview';
import { whenFound } from '../../kit/whenFound';

/** The one before stays until the next is there; nothing for a page that can't be drawn. */
export function useTemplateImage(
  template: Pick<Overlay, 'bytes' | 'pageIndex'> | null,
  scale?: number,
): TemplateImage | undefined {
  const { bytes, pageIndex } = template ?? {};
  const [drawn, setDrawn] = useState<{ bytes: Uint8Array; image: TemplateImage }>();
  useEffect(() => {
    if (!bytes || pageIndex === undefined) return;
    const drawing = overlayImage({ bytes, pageIndex }, pageIndex, scale).catch(() => undefined);
    return whenFound(drawing, image => setDrawn(image && { bytes, image }));
  }, [bytes, pageIndex, scale]);
  // Bytes are compared by identity: another page or scale of the same array keeps the old image
  // meanwhile, while another array hides it at once.
  return drawn && drawn.bytes === bytes ? drawn.image : undefined;
}
