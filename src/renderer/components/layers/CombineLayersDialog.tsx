import { useState } from 'react';
import { t } from '../../i18n';
import { Checkbox, Field, Select } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { type LayerRow, layerLabel } from './layerRows';

export interface Combining {
  ids: readonly string[];
  /** Into which they are merged. Without it they are made final. */
  target?: string;
}

interface CombineLayersDialogProps {
  mode: 'merge' | 'flatten';
  layers: readonly Pick<LayerRow, 'id' | 'name' | 'page'>[];
  onCombine(combining: Combining): void;
  onClose(): void;
}

export function CombineLayersDialog({ mode, layers, onCombine, onClose }: CombineLayersDialogProps) {
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const [target, setTarget] = useState('');
  const isMerge = mode === 'merge';
  const tick = (id: string, isTicked: boolean) =>
    setTicked(isTicked ? [...ticked, id] : ticked.filter(other => other !== id));
  const combine = () => onCombine({ ids: ticked, ...(isMerge && { target }) });
  const targets = layers
    .filter(({ id }) => !ticked.includes(id))
    .map(layer => ({ value: layer.id, label: layerLabel(layer) }));

  const missing = ticked.length
    ? isMerge && !target && t('Choisissez le calque cible.')
    : t('Cochez au moins un calque.');
  return (
    <Dialog
      title={isMerge ? t('Fusionner des calques') : t('Aplatir des calques')}
      size="small"
      onClose={onClose}
      answer={{ label: isMerge ? t('Fusionner') : t('Aplatir'), give: combine, refusal: missing }}
    >
      <p className="hint">
        {isMerge
          ? t(
              'Le contenu des calques cochés passe dans le calque cible, qui en règle désormais l’affichage, l’impression et l’export ; les calques cochés disparaissent.',
            )
          : t(
              'Les calques cochés deviennent définitifs : affiché, leur contenu devient du contenu ordinaire ; masqué, il est retiré. Les autres calques restent.',
            )}
      </p>
      <Section icon="duplex" title={isMerge ? t('Calques à fusionner') : t('Calques à aplatir')}>
        <div className="layer-choices">
          {layers.map(layer => (
            <Checkbox
              key={layer.id}
              label={layerLabel(layer)}
              checked={ticked.includes(layer.id)}
              disabled={isMerge && layer.id === target}
              onChange={isTicked => tick(layer.id, isTicked)}
            />
          ))}
        </div>
      </Section>
      {isMerge && (
        <Field label={t('Calque cible')}>
          <Select value={target} options={[{ value: '', label: t('Choisir…') }, ...targets]} onChange={setTarget} />
        </Field>
      )}
      <p className="hint">{t('Appliqué à l’enregistrement ; Ctrl+Z revient en arrière.')}</p>
    </Dialog>
  );
}
