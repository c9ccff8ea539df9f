import './ReadingOrderPanel.css';
import { useMemo } from 'react';
import { ZONE_TYPES } from '../../../../core/accessibility/zones/readingZone';
import { sortZones, zoneTypeLabel } from '../../../../core/accessibility/zones/readingZones';
import { validateZones } from '../../../../core/accessibility/zones/validateZones';
import type { PageRef } from '../../../../core/document/pageRef';
import { t } from '../../../i18n';
import { chooseLayoutTags, useAccessibility } from '../../../state/accessibility';
import { documentState } from '../../../state/document/document';
import { changeZones, readingUi, readingZonesOn } from '../../../state/readingZones';
import { viewPosition } from '../../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row, Select } from '../../kit/controls/fields';
import { PanelTitle } from '../../kit/PanelTitle';
import { enableTagging } from '../enableTagging';
import { detectOnPage } from './detectOnPage';
import { removeAllZones } from './editZones';
import { useDescribedZones } from './useDescribedZones';
import { ZoneList } from './ZoneList';

const TYPES = ZONE_TYPES.map(value => ({ value, label: zoneTypeLabel(value) }));

/** The zones of the current page, in the order in which they are read. */
export default function ReadingOrderPanel() {
  const current = useSlice(viewPosition, ({ current }) => current);
  const page = useSlice(documentState, ({ pages }) => pages[current]);
  return (
    <section className="reading-order-panel" aria-label={t('Ordre de lecture')}>
      <PanelTitle>{t('Ordre de lecture')}</PanelTitle>
      <TaggingNote />
      {page && <PageZones page={page} number={current + 1} />}
    </section>
  );
}

function TaggingNote() {
  const app = useAppWindow();
  const isTagged = useSlice(documentState, ({ extras }) => !!extras.tagging);
  if (isTagged) return null;
  return (
    <div className="tagging-note">
      <p className="hint">
        {t('Les zones servent au balisage du document, fait à l’enregistrement quand il est activé.')}
      </p>
      <Button onClick={() => enableTagging(app)}>{t('Activer le balisage')}</Button>
    </div>
  );
}

function PageZones({ page, number }: { page: PageRef; number: number }) {
  const app = useAppWindow();
  const zones = useSlice(documentState, readingZonesOn(page.id));
  const { drawing, type } = useSlice(readingUi);
  const { layoutTags } = useAccessibility();
  const findsLayout = useSlice(documentState, ({ extras }) => !!extras.tagLayout);
  const described = useDescribedZones(page, zones);
  const faults = useMemo(() => validateZones(zones, described), [zones, described]);

  /** For this document, and for those to come. */
  function chooseLayout(isWanted: boolean) {
    chooseLayoutTags(isWanted);
    if (findsLayout && !isWanted) app.doc.updateExtras(({ tagLayout: _, ...extras }) => extras);
  }
  return (
    <>
      <div className="zone-tools">
        <Row>
          <Button
            aria-pressed={drawing}
            title={t(
              'Tracer une zone sur la page en faisant glisser la souris ; zone choisie : Maj + tracé lui ajoute une partie, Ctrl + tracé lui retire les parties touchées',
            )}
            onClick={() => app.set(readingUi, { drawing: !drawing })}
          >
            {t('Tracer une zone')}
          </Button>
          <Select label={t('Type :')} value={type} options={TYPES} onChange={type => app.set(readingUi, { type })} />
        </Row>
        <Row>
          <Button
            title={t('Proposer des zones d’après la mise en page du texte')}
            onClick={() => detectOnPage(app, page.id)}
          >
            {t('Détecter les zones')}
          </Button>
          <Checkbox
            label={t('tableaux et listes')}
            title={t(
              'Colonnes alignées : tableau ; lignes qui commencent par une puce ou un numéro : liste. Même réglage que Fichier › Options › Affichage › Accessibilité, qui vaut aussi pour Baliser.',
            )}
            checked={layoutTags || findsLayout}
            onChange={chooseLayout}
          />
        </Row>
        <Row>
          <Button
            title={t('Ranger les zones de haut en bas, puis de gauche à droite')}
            disabled={zones.length < 2}
            onClick={() => changeZones(app, page.id, sortZones)}
          >
            {t('Trier')}
          </Button>
          <Button disabled={!zones.length} onClick={() => removeAllZones(app, page.id)}>
            {t('Retirer toutes les zones')}
          </Button>
        </Row>
      </div>
      <h3>{t('Zones de la page {n}', { n: number })}</h3>
      {zones.length ? (
        <ZoneList pageId={page.id} zones={zones} />
      ) : (
        <p className="hint">
          {t(
            'Aucune zone : le contenu de la page est balisé automatiquement. Tracez des zones pour fixer l’ordre de lecture et le type de chaque partie.',
          )}
        </p>
      )}
      {faults.length > 0 && (
        <ul className="zone-faults" aria-label={t('À vérifier')}>
          {faults.map(fault => (
            <li key={fault}>{fault}</li>
          ))}
        </ul>
      )}
    </>
  );
}
