import { useState } from 'react';
import { convertLength, UNIT_LABELS, UNITS, type Unit } from '../../../core/geometry/lengths';
import { DEFAULT_VIEW_AIDS, type ViewAids } from '../../../core/viewer/viewAids';
import { t } from '../../i18n';
import { placedGuides, setMeasureUnit, viewAids } from '../../state/viewer/viewAids';
import { viewDialogs } from '../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Checkbox, Field, FieldGroup, Row, Select } from '../kit/controls/fields';
import { NumberField } from '../kit/controls/NumberField';
import { Dialog } from '../kit/dialogs/Dialog';
import { unitInText } from './unitInText';

type Settings = Omit<ViewAids, 'rulers' | 'grid' | 'guides'>;

interface ViewAidsProps {
  settings: Settings;
  guideCount: number;
  onApply(settings: Settings): void;
  onClearGuides(): void;
  onClose(): void;
}

const UNIT_OPTIONS = Object.entries(UNIT_LABELS).map(([unit, label]) => ({ value: unit as Unit, label: t(label) }));

function faultOf({ gridStep, gridDivisions }: Settings) {
  if (gridStep < 2) return t('Le pas de la grille est trop petit.');
  if (gridStep > 1000) return t('Le pas de la grille est trop grand.');
  const isWhole = Number.isInteger(gridDivisions) && gridDivisions >= 1 && gridDivisions <= 20;
  return isWhole ? null : t('Les subdivisions vont de 1 (aucune) à 20.');
}

function ViewAidsDialog({ settings, guideCount, onApply, onClearGuides, onClose }: ViewAidsProps) {
  const [draft, setDraft] = useState(settings);
  const change = (fields: Partial<Settings>) => setDraft({ ...draft, ...fields });
  const { unit, gridStep, gridDivisions, gridColor, guideColor, snap } = draft;

  return (
    <Dialog
      title={t('Règles, grille et repères')}
      onClose={onClose}
      answer={{
        label: t('OK'),
        give: () => onApply({ unit, gridStep, gridDivisions, gridColor, guideColor, snap }),
        refusal: faultOf(draft),
      }}
      aside={
        <Button
          title={t('Unité, pas, subdivisions et couleurs d’origine')}
          onClick={() => setDraft({ ...DEFAULT_VIEW_AIDS, snap })}
        >
          {t('Réinitialiser')}
        </Button>
      }
    >
      <Row>
        <Field label={t('Unité des règles')}>
          <Select value={unit} options={UNIT_OPTIONS} onChange={unit => change({ unit })} />
        </Field>
        <FieldGroup label={t('Pas de la grille')}>
          <NumberField
            aria-label={t('Pas de la grille')}
            value={convertLength(gridStep, 'pt', unit)}
            min={0}
            step={unit === 'pt' || unit === 'mm' ? 1 : 0.1}
            decimals={3}
            precision={6}
            onChange={step => change({ gridStep: step * UNITS[unit].points })}
          />
          {unitInText(unit)}
        </FieldGroup>
        <Field label={t('Subdivisions')}>
          <NumberField
            value={gridDivisions}
            min={0}
            decimals={2}
            onChange={gridDivisions => change({ gridDivisions })}
          />
        </Field>
      </Row>
      <Row>
        <Field label={t('Couleur de la grille')}>
          <input type="color" value={gridColor} onChange={event => change({ gridColor: event.target.value })} />
        </Field>
        <Field label={t('Couleur des repères')}>
          <input type="color" value={guideColor} onChange={event => change({ guideColor: event.target.value })} />
        </Field>
      </Row>
      <Checkbox
        label={t('Aligner sur la grille et les repères (texte, images, commentaires et champs créés)')}
        checked={snap}
        onChange={snap => change({ snap })}
      />
      <p className="hint">
        {t(
          'Pour poser un repère, faites glisser depuis une règle vers la page. Pour le retirer, faites-le glisser hors de la page ou double-cliquez dessus. Les règles, la grille et les repères servent à l’écran : ils ne sont ni enregistrés dans le PDF ni imprimés.',
        )}
      </p>
      <Row>
        <Button disabled={guideCount === 0} onClick={onClearGuides}>
          {t('Effacer les repères ({count})', { count: guideCount })}
        </Button>
      </Row>
    </Dialog>
  );
}

export default function ViewAidsHost() {
  const app = useAppWindow();
  const guideCount = useSlice(placedGuides, ({ guides }) => guides.length);
  const close = () => app.set(viewDialogs, { viewAids: false });
  return (
    <ViewAidsDialog
      settings={app.get(viewAids)}
      guideCount={guideCount}
      onApply={settings => {
        app.set(viewAids, settings);
        setMeasureUnit(settings.unit);
        close();
      }}
      onClearGuides={() => app.command('clearGuides')}
      onClose={close}
    />
  );
}
