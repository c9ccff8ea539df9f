import './loupe.css';
import { useState } from 'react';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { IconButton } from '../kit/controls/Button';
import { Select } from '../kit/controls/fields';
import { useFloatingWindow } from '../kit/dialogs/useFloatingWindow';
import { StillLayers } from '../kit/pageLayers/PageLayers';
import { SourcePage } from '../kit/pages/PageCanvas';

const ZOOMS = [1, 1.5, 2, 3, 4].map(zoom => ({ value: zoom, label: `${zoom * 100} %` }));

interface PageWindowProps extends Omit<LayerProps, 'scale'> {
  index: number;
  pageCount: number;
  onIndex(index: number): void;
  onClose(): void;
}

/** One whole page at a zoom of its own. The view behind it stays where it is. */
export function PageWindow({ page, source, index, pageCount, onIndex, onClose }: PageWindowProps) {
  const [zoom, setZoom] = useState(1.5);
  const { frame, grip } = useFloatingWindow(onClose);
  const x = index + 1;
  // A button that became disabled would lose the focus, and the window its Escape.
  const turnTo = (next: number) => {
    const exists = next >= 0 && next < pageCount;
    return { 'aria-disabled': !exists, onClick: () => exists && onIndex(next) };
  };

  return (
    <div
      {...frame}
      className="floating-window page-window"
      role="dialog"
      aria-label={t('Vue agrandie de la page {x}', { x })}
    >
      <div {...grip} className="floating-title" title={t('Glisser pour déplacer la vue agrandie')}>
        <IconButton icon="chevronLeft" label={t('Page précédente')} {...turnTo(index - 1)} />
        <span>
          {t('Page')} {x} / {pageCount}
        </span>
        <IconButton icon="chevronRight" label={t('Page suivante')} {...turnTo(index + 1)} />
        <span className="spacer" />
        <Select aria-label={t('Zoom de la vue agrandie')} value={zoom} options={ZOOMS} onChange={setZoom} />
        <IconButton icon="dismiss" label={t('Fermer la vue agrandie')} onClick={onClose} />
      </div>
      <div
        key={page.id}
        className="page-window-view"
        role="img"
        aria-label={t('Page {x} à {round} %', { x, round: zoom * 100 })}
      >
        <div>
          <SourcePage page={page} source={source} scale={zoom}>
            <StillLayers page={page} source={source} scale={zoom} />
          </SourcePage>
        </div>
      </div>
    </div>
  );
}
