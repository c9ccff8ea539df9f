import './letterhead.css';
import type { Overlay } from '../../../../core/decorations/overlays';
import { t } from '../../../i18n';
import type { PaperlessPage } from '../../../pdf/drawing/drawOnNothing';
import { TemplatePicture } from './TemplatePicture';

/** A4, in points. */
const PREVIEW_PAGE = { width: 595, height: 842 };

interface OverlayPreviewProps extends Pick<Overlay, 'behind' | 'position' | 'fit' | 'layer'> {
  /** The page that gets the template; without it, an empty one. */
  target: PaperlessPage | null;
  /** The page of the template that is laid on it, if any. */
  model: PaperlessPage | undefined;
}

/** The template on the page, as the file will have it. */
export function OverlayPreview({ target, model, behind, ...placed }: OverlayPreviewProps) {
  const { width, height } = target ?? PREVIEW_PAGE;
  const page = target && <image href={target.url} width={width} height={height} preserveAspectRatio="none" />;
  return (
    <svg
      className="overlay-preview"
      viewBox={`0 0 ${width} ${height}`}
      role="img"
      aria-label={t('Aperçu de la page cible')}
    >
      {behind || page}
      {model && (
        <g transform={`matrix(1 0 0 -1 0 ${height})`}>
          <TemplatePicture overlay={placed} image={model} view={[0, 0, width, height]} rotation={0} />
        </g>
      )}
      {behind && page}
    </svg>
  );
}
