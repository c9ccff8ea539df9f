import { overlaysOf, withOverlays } from '../../../core/decorations/overlays';
import { t } from '../../i18n';
import { documentOverlays } from '../../state/decorations/decorations';
import { mayModify } from '../../state/document/protection';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Checkbox } from '../kit/controls/fields';

/** Whether they are shown, by the names of the pages that were imported as new layers: a save makes one of each name. */
export function useImportedLayers(): ReadonlyMap<string, boolean> {
  const overlays = useSlice(documentOverlays);
  return new Map(
    overlays.flatMap(({ layer }) => (layer && !layer.existing ? [[layer.name, !layer.hidden] as const] : [])),
  );
}

export function ImportedLayers({ layers }: { layers: ReadonlyMap<string, boolean> }) {
  const app = useAppWindow();
  return (
    <section>
      <ul className="layer-list">
        {Array.from(layers, ([name, isShown]) => (
          <li key={name} className="layer">
            <span className="layer-fold" />
            <span className="layer-name">
              <Checkbox
                label={name || t('Calque importé')}
                checked={isShown}
                onChange={isShown => showImported(app, name, isShown)}
              />
            </span>
          </li>
        ))}
      </ul>
      <p className="hint">{t('Calques importés : écrits à l’enregistrement, affichés ou masqués comme ici.')}</p>
    </section>
  );
}

function showImported(app: AppWindow, name: string, isShown: boolean) {
  if (!mayModify(app, t('Calques'))) return;
  app.doc.updateExtras(extras =>
    withOverlays(
      extras,
      overlaysOf(extras).map(overlay =>
        overlay.layer?.name === name ? { ...overlay, layer: { ...overlay.layer, hidden: !isShown } } : overlay,
      ),
    ),
  );
}
