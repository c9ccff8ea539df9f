import './LayersPanel.css';
import { useState } from 'react';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { loadDocOptions } from '../../state/files/docOptions';
import { useSlice } from '../../window/hooks';
import { PanelTitle } from '../kit/PanelTitle';
import { ImportedLayers, useImportedLayers } from './ImportedLayers';
import { LayersOfFile } from './LayersOfFile';
import { useLayerSections } from './layerSections';

export default function LayersPanel() {
  const sections = useLayerSections();
  const imported = useImportedLayers();
  const isFollowing = useSlice(documentState, state => state.following);
  const editable = !useSlice(authorRights).modificationDenied && !isFollowing;
  const allEdits = useSlice(documentState, ({ extras }) => extras.layerEdits);
  const [collapsed, setCollapsed] = useState<ReadonlySet<string>>(new Set());

  return (
    <div className="layers-panel">
      <PanelTitle>{t('Calques')}</PanelTitle>
      {sections?.map(section => (
        <LayersOfFile
          key={section.source.id}
          section={section}
          title={sections.length > 1 ? section.source.name : undefined}
          edits={allEdits?.[section.source.id] ?? {}}
          editable={editable}
          collapsed={collapsed}
          onCollapse={setCollapsed}
        />
      ))}
      {imported.size > 0 && <ImportedLayers layers={imported} />}
      {!sections?.length && !imported.size && (
        <p className="hint">
          {sections
            ? t('Ce document n’a pas de calques (contenu optionnel, fréquent dans les plans et les cartes).')
            : t('Lecture…')}
        </p>
      )}
      {!!sections?.length && (
        <p className="hint">
          {loadDocOptions().saveLayerState
            ? t(
                'L’affichage choisi ici sera enregistré dans le fichier (Fichier › Options › Fichiers et enregistrement › Document et liens).',
              )
            : t(
                'Affichage seulement : ce fichier n’est pas modifié, mais les copies que vous en enregistrez suivent l’écran. L’impression aussi, sauf pour les calques toujours ou jamais imprimés.',
              )}
          {editable &&
            ` ${t('Nom, propriétés, verrouillage, fusions et aplatissements sont écrits à l’enregistrement.')}`}
        </p>
      )}
    </div>
  );
}
