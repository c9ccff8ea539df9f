/*
 * Lists the saved watermarks and the presets, applies one on a double click, and exports, imports
 * or resets the saved ones. The list follows the shared template store, so nothing is copied into
 * local state. Changes to the document go out through onApply, and the outcome of file actions
 * through onMessage.
 */
import './WatermarksPanel.css';
import type { WatermarkSettings } from '../../../../core/decorations/watermark';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { watermarkTemplates } from '../../../state/decorations/watermarks';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { PanelTitle } from '../../kit/PanelTitle';
import { exportWatermarks, importWatermarks, resetWatermarks } from './watermarkFiles';
import { WATERMARK_PRESETS, withPreset } from './watermarkPresets';

interface WatermarksPanelProps {
  /** The watermark of the document. */
  current: WatermarkSettings | null;
  /** Null to remove it. Without this, the document can't be changed. */
  onApply: ((watermark: WatermarkSettings | null) => void) | undefined;
  /** Opens the dialog. */
  onEdit(): void;
  /**
   * Receives the outcome of an import, export or reset, failures included, as text for the user.
   */
  onMessage(message: string): void;
}

/** The watermarks that the user has saved, and those that come with the program. */
export function WatermarksPanel({ current, onApply, onEdit, onMessage }: WatermarksPanelProps) {
  const app = useAppWindow();
  const saved = watermarkTemplates.useEntries();
  // Saved ones come first. Presets are built on the document's current watermark, so their values
  // change with it. The kind is also part of the list key, which lets a saved watermark bear the
  // same name as a preset.
  const entries = [
    ...saved.map(({ name, value }) => ({ name, value, kind: t('Mes filigranes') })),
    ...WATERMARK_PRESETS.map(preset => ({
      name: preset.label,
      value: withPreset(preset, current ?? undefined),
      kind: t('Modèle prêt'),
    })),
  ];
  // Compares the kind and the text alone: an entry stays marked when, say, the document's
  // watermark has another color or angle. Without a watermark nothing is marked.
  const isCurrent = ({ kind, text }: WatermarkSettings) => current?.kind === kind && current.text === text;

  // Waits for the action and passes on its message; an undefined or empty one says nothing. A
  // rejection is turned into a sentence by failure, which import and export replace to name what
  // went wrong.
  const tell = (action: Promise<string | undefined>, failure = describeLoadError) =>
    action.then(
      message => message && onMessage(message),
      error => onMessage(failure(error)),
    );

  // In the list, a double click sends clicks with a detail of 1, then 2, and only the second
  // applies the entry, so a single click does nothing. Export and reset need at least one saved
  // watermark, while import is available even when the document can't be changed.
  return (
    <section className="watermarks-panel" aria-label={t('Filigranes')}>
      <PanelTitle>{t('Filigranes')}</PanelTitle>
      <div>
        <p className="hint">{t('Double-clic pour appliquer au document.')}</p>
        <ul>
          {entries.map(({ name, value, kind }) => (
            <li key={`${kind} ${name}`}>
              <Button
                kind="plain"
                title={t('{kind} — double-clic pour appliquer', { kind })}
                aria-current={isCurrent(value)}
                disabled={!onApply}
                // Keys and screen readers press it without a pointer, which counts as no click.
                onClick={({ detail }) => (detail === 0 || detail === 2) && onApply?.(value)}
              >
                <span>{name}</span>
                <span className="hint">{kind}</span>
              </Button>
            </li>
          ))}
        </ul>
        <Button icon="watermark" disabled={!onApply} onClick={onEdit}>
          {t('Filigrane… (créer, enregistrer un modèle)')}
        </Button>
        {current && onApply && <Button onClick={() => onApply(null)}>{t('Retirer le filigrane du document')}</Button>}
        <Button
          title={t('Ajouter à « Mes filigranes » ceux d’un fichier exporté depuis un autre poste')}
          onClick={() =>
            tell(importWatermarks(app.platform), error =>
              t('Import impossible : {cleanError}', { cleanError: describeLoadError(error) }),
            )
          }
        >
          {t('Importer…')}
        </Button>
        <Button
          title={t('Enregistrer « Mes filigranes » dans un fichier, pour les reprendre sur un autre poste')}
          disabled={saved.length === 0}
          onClick={() =>
            tell(exportWatermarks(app), error =>
              t('Export impossible : {cleanError}', { cleanError: describeLoadError(error) }),
            )
          }
        >
          {t('Exporter…')}
        </Button>
        <Button
          title={t('Retirer vos filigranes enregistrés : seuls les modèles prêts restent')}
          disabled={saved.length === 0}
          onClick={() => tell(resetWatermarks())}
        >
          {t('Réinitialiser la liste')}
        </Button>
      </div>
    </section>
  );
}
