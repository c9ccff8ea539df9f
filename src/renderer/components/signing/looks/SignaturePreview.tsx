import './SignaturePreview.css';
import type { CSSProperties } from 'react';
import { hexOf } from '../../../../core/geometry/color';
import type { Size } from '../../../../core/geometry/geometry';
import { appearanceLayout, type Box, LOGO_OPACITY } from '../../../../core/signing/appearanceLayout';
import { USUAL_SIGNATURE_SIZE } from '../../../../core/signing/plans';
import type { SignatureLookOptions } from '../../../../core/signing/request';
import type { SignatureLines } from '../../../../core/signing/signatureLines';
import { t } from '../../../i18n';
import { FontPieceSvg } from '../../kit/pageLayers/FontPieceSvg';
import { pngSize } from './pngSize';

interface SignaturePreviewProps {
  look: SignatureLookOptions;
  /** Both as PNG in base64. */
  logo?: string;
  image?: string;
  values: SignatureLines;
  /** Of the signature as it is seen on its page, in points. */
  size?: Size;
}

/** A visible signature, as it will be drawn in the file. */
export function SignaturePreview({ look, logo, image, values, size = USUAL_SIGNATURE_SIZE }: SignaturePreviewProps) {
  const { width, height } = size;
  const layout = appearanceLayout(size, values, look, {
    logo: logo ? pngSize(logo) : undefined,
    image: image ? pngSize(image) : undefined,
  });
  const said = layout.texts.map(({ pieces }) => pieces.map(({ text }) => text).join('')).join('\n');
  const picture = (base64: string | undefined, box: Box | null, opacity?: number) =>
    base64 &&
    box && (
      <image
        href={`data:image/png;base64,${base64}`}
        {...box}
        y={height - box.y - box.height}
        preserveAspectRatio="none"
        opacity={opacity}
      />
    );
  return (
    <figure className="signature-preview" aria-label={t('Aperçu de la signature')}>
      <svg
        role="img"
        aria-label={said}
        viewBox={`0 0 ${width} ${height}`}
        style={{ '--ratio': width / height } as CSSProperties}
      >
        {picture(logo, layout.logo, LOGO_OPACITY)}
        {picture(image, layout.image)}
        {layout.texts.flatMap(({ y, size, font, color, pieces }) =>
          pieces.map(piece => (
            <FontPieceSvg key={`${piece.x} ${y}`} {...piece} {...{ size, font }} y={height - y} fill={hexOf(color)} />
          )),
        )}
      </svg>
    </figure>
  );
}
