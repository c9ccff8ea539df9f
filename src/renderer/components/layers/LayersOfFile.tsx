import { isGone, type LayerEdits } from '../../../core/document/layer';
import { compact } from '../../../shared/compact';
import { t, ts } from '../../i18n';
import { pageNumbers, pagePlaces } from '../../state/document/sourceLists';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Heading } from '../kit/dialogs/Section';
import { askForCombining, askForProperties } from './askAboutLayers';
import { LayerLine } from './LayerLine';
import { flipLock, isLocked, restoreVisibility, setVisible, takeBackCombining } from './layerActions';
import { shownRows } from './layerRows';
import type { LayerSection } from './layerSections';

interface LayersOfFileProps {
  section: LayerSection;
  /** Where several files have layers. */
  title: string | undefined;
  edits: LayerEdits;
  editable: boolean;
  /** The keys of the rows whose children are not shown. */
  collapsed: ReadonlySet<string>;
  onCollapse(collapsed: ReadonlySet<string>): void;
}

export function LayersOfFile({ section, title, edits, editable, collapsed, onCollapse }: LayersOfFileProps) {
  const app = useAppWindow();
  const { source, namesakes } = section;
  const places = useSlice(pagePlaces);
  const numbers = useSlice(pageNumbers);
  const pageOf = (id: string) => {
    const index = namesakes.get(id);
    return index === undefined ? undefined : numbers.get(places(source.id, index) ?? '');
  };
  const rows = shownRows(section.rows, edits).map(row =>
    compact({ ...row, name: edits[row.id]?.name ?? row.name, page: pageOf(row.id) }),
  );
  const layers = rows.filter(({ id }) => id);
  const free = layers.flatMap(({ id }) => (isLocked(section, edits, id) ? [] : id));
  const groups = rows.filter(({ hasChildren }) => hasChildren).map(({ key }) => key);
  const isAllCollapsed = groups.every(key => collapsed.has(key));
  const pending = section.rows.filter(({ id }) => isGone(edits[id])).length;

  function fold(keys: readonly string[], isFolded: boolean) {
    const next = new Set(collapsed);
    for (const key of keys) isFolded ? next.add(key) : next.delete(key);
    onCollapse(next);
  }
  const show = (visible: boolean) => setVisible(section, edits, free, visible);
  const combine = (mode: 'merge' | 'flatten') => askForCombining(app, section, edits, layers, mode);

  return (
    <section>
      {title && <Heading icon="file">{title}</Heading>}
      <div className="layer-tools">
        <Button kind="plain" onClick={() => show(true)}>
          {t('Tout afficher')}
        </Button>
        <Button kind="plain" onClick={() => show(false)}>
          {t('Tout masquer')}
        </Button>
        <Button
          kind="plain"
          title={t('Revenir à l’état des calques à l’ouverture du document')}
          onClick={() => restoreVisibility(section, edits)}
        >
          {ts('Rétablir', 'Rétablir (les calques)')}
        </Button>
        {groups.length > 0 && (
          <Button
            kind="plain"
            title={t('Réduire ou développer tous les groupes de calques')}
            onClick={() => fold(groups, !isAllCollapsed)}
          >
            {isAllCollapsed ? t('Tout développer') : t('Tout réduire')}
          </Button>
        )}
        {editable && layers.length > 1 && (
          <Button
            kind="plain"
            title={t('Faire passer le contenu de calques dans un autre calque, qui en règle l’affichage')}
            onClick={() => combine('merge')}
          >
            {t('Fusionner…')}
          </Button>
        )}
        {editable && layers.length > 0 && (
          <Button
            kind="plain"
            title={t('Rendre définitifs certains calques : affiché, leur contenu reste ; masqué, il est retiré')}
            onClick={() => combine('flatten')}
          >
            {t('Aplatir…')}
          </Button>
        )}
      </div>
      <ul className="layer-list">
        {rows.map(
          row =>
            !row.ancestors.some(key => collapsed.has(key)) && (
              <LayerLine
                key={row.key}
                row={row}
                locked={isLocked(section, edits, row.id)}
                editable={editable}
                collapsed={collapsed.has(row.key)}
                onFold={isFolded => fold([row.key], isFolded)}
                onShow={visible => setVisible(section, edits, [row.id], visible)}
                onLock={() => flipLock(app, section, edits, row.id)}
                onProperties={() => askForProperties(app, section, edits, row)}
              />
            ),
        )}
      </ul>
      {pending > 0 && (
        <p className="hint">
          {t('{pending} calque(s) fusionné(s) ou aplati(s) : appliqué à l’enregistrement (Ctrl+Z pour revenir).', {
            pending,
          })}{' '}
          {editable && (
            <Button kind="plain" onClick={() => takeBackCombining(app, section, edits)}>
              {t('Annuler les fusions et aplatissements')}
            </Button>
          )}
        </p>
      )}
    </section>
  );
}
