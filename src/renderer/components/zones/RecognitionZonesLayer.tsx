import './zones.css';
import { type MouseEvent, useState } from 'react';
import { transformRect } from '../../../core/geometry/geometry';
import { recognitionLabel } from '../../../core/ocr/recognitionZones';
import { withZones } from '../../../core/pages/pageZones';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { ContextMenu } from '../kit/menus/Menu';
import { usePageFrame } from '../kit/pageLayers/pageFrame';

/** In pixels. */
const LABEL_HEIGHT = 18;

/** All of the page without an id. */
const removeZones = (app: AppWindow, pageId: string, zoneId?: string) =>
  app.doc.updateExtras(extras => {
    const zones = extras.recognitionZones?.[pageId] ?? [];
    return withZones(extras, { recognitionZones: { [pageId]: zones.filter(({ id }) => zoneId && id !== zoneId) } });
  });

/** The parts of a page for which the user has said what recognition does there. */
export default function RecognitionZonesLayer(layer: LayerProps) {
  const app = useAppWindow();
  const frame = usePageFrame(layer);
  const pageId = layer.page.id;
  const zones = useSlice(documentState, ({ extras }) => extras.recognitionZones?.[pageId]);
  const [menu, setMenu] = useState<{ x: number; y: number; zoneId: string } | null>(null);
  if (!frame || !zones?.length) return null;

  return (
    <div className="recognition-zones">
      {zones.map(({ id, rect, kind }) => {
        const label = t(recognitionLabel(kind));
        const box = boxOfRect(transformRect(frame.toLayer, rect));
        // The page below would be selected, or show its own menu.
        function openMenu(event: MouseEvent) {
          event.preventDefault();
          event.stopPropagation();
          setMenu({ x: event.clientX, y: event.clientY, zoneId: id });
        }
        return (
          <div key={id} className={classes('recognition-zone', kind)} style={box}>
            <button
              type="button"
              className={classes('recognition-label', box.top < LABEL_HEIGHT && 'inside')}
              title={t('{x} : clic droit pour la retirer', { x: label })}
              onClick={openMenu}
              onContextMenu={openMenu}
            >
              {label}
            </button>
          </div>
        );
      })}
      {menu && (
        <ContextMenu
          {...menu}
          onClose={() => setMenu(null)}
          items={[
            { label: t('Retirer cette zone'), onClick: () => removeZones(app, pageId, menu.zoneId) },
            { label: t('Retirer toutes les zones de la page'), onClick: () => removeZones(app, pageId) },
          ]}
        />
      )}
    </div>
  );
}
