import './StampsPanel.css';
import { type ReactNode, useState } from 'react';
import type { CustomStamp } from '../../../core/comments/customStamp';
import { plain } from '../../../shared/withoutAccents';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { commentRefusal } from '../../state/comments/comments';
import { setStatus } from '../../state/frame/status';
import { stampDialog } from '../../state/stamps/stampDialog';
import { useStamps } from '../../state/stamps/stampLibrary';
import {
  groupNames,
  standardStamps,
  useStampOrganization,
  visibleStandardStamps,
} from '../../state/stamps/stampOrganization';
import { toolSettings } from '../../state/tools';
import { conditions } from '../../window/conditions';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Heading } from '../kit/dialogs/Section';
import { ContextMenu } from '../kit/menus/Menu';
import { MenuButton } from '../kit/menus/MenuButton';
import { PanelTitle } from '../kit/PanelTitle';
import { insertStamp } from './insertStamp';
import { StampGroup } from './StampGroup';
import { type StampEvents, StampTiles } from './StampTiles';
import { StampTransfers } from './StampTransfers';
import { createGroup, foldGroups, restoreStandardStamps, takeStamp, toggleGroup } from './stampActions';
import { ownStampMenu, standardStampMenu } from './stampMenus';

const isStandard = ({ id }: CustomStamp) => standardStamps.some(preset => preset.id === id);

export default function StampsPanel() {
  const app = useAppWindow();
  const stamps = useStamps();
  const organization = useStampOrganization();
  const hasPages = useSlice(conditions, ({ pages }) => pages);
  const refusal = useSlice(commentRefusal);
  const enabled = hasPages && !refusal;
  const activeId = useSlice(toolSettings, ({ tool, stampId }) => (tool === 'stamp' ? stampId : null));
  const [query, setQuery] = useState('');
  const [menu, setMenu] = useState<{ x: number; y: number; stamp: CustomStamp } | null>(null);

  const { collapsed, hiddenStandard } = organization;
  const groups = groupNames(organization, stamps);
  const standard = visibleStandardStamps(organization);
  const sought = plain(query.trim());
  const isSought = ({ label }: CustomStamp) => plain(label).includes(sought);
  const ungrouped = stamps.filter(({ group }) => !group);
  const active = [...standardStamps, ...stamps].find(({ id }) => id === activeId);

  const attempt = async (action: () => unknown) => {
    try {
      await action();
    } catch (error) {
      setStatus(app, describeLoadError(error));
    }
  };
  const fold = (names: readonly string[]) => attempt(() => foldGroups(names));
  const create = () => app.set(stampDialog, { open: {} });
  const insert = ({ id }: CustomStamp) => void attempt(() => insertStamp(app, id));
  const events: StampEvents = {
    activeId,
    enabled,
    onPick: stamp => takeStamp(app, stamp),
    onInsert: insert,
    onMenu: (stamp, at) => setMenu({ ...at, stamp }),
  };

  function entriesFor(stamp: CustomStamp) {
    const insertion = { label: t('Insérer'), disabled: !enabled, onClick: () => insert(stamp) };
    const entries = isStandard(stamp)
      ? standardStampMenu(stamp, hiddenStandard.length)
      : ownStampMenu(app, stamp, stamps, groups);
    return [
      insertion,
      null,
      ...entries.map(entry => entry && { ...entry, onClick: () => void attempt(entry.onClick) }),
    ];
  }

  return (
    <div className="stamps-panel">
      <PanelTitle>{t('Tampons')}</PanelTitle>
      <search>
        <MenuButton
          label={t('Options')}
          items={[
            {
              label: active
                ? t('Insérer « {label} »', { label: active.label })
                : t('Insérer (choisissez d’abord un tampon)'),
              disabled: !enabled || !active,
              onClick: () => active && insert(active),
            },
            null,
            { label: t('Développer tous les groupes'), disabled: !collapsed.length, onClick: () => fold([]) },
            { label: t('Réduire tous les groupes'), disabled: !groups.length, onClick: () => fold(groups) },
            null,
            { label: t('Créer un tampon…'), onClick: create },
          ]}
        />
        <Button
          kind="plain"
          title={t('Effacer la recherche et développer tous les groupes')}
          disabled={!query && !collapsed.length}
          onClick={() => {
            setQuery('');
            if (collapsed.length) void fold([]);
          }}
        >
          {t('Afficher tout')}
        </Button>
        <input
          type="search"
          aria-label={t('Rechercher un tampon')}
          placeholder={t('Rechercher un tampon…')}
          value={query}
          onChange={({ target }) => setQuery(target.value)}
        />
      </search>
      <div className="stamp-list">
        {!enabled && <p className="hint">{refusal ?? t('Ouvrez un document pour y apposer un tampon.')}</p>}
        <Part
          title={t('Mes tampons')}
          count={stamps.length}
          beside={
            <Button kind="plain" icon="plus" onClick={() => attempt(() => createGroup(stamps))}>
              {t('Nouveau groupe…')}
            </Button>
          }
        >
          {stamps.length + groups.length === 0 && (
            <p className="hint">
              {t('Aucun pour l’instant : créez-en un, ou importez le dossier de tampons d’un autre logiciel.')}
            </p>
          )}
          {groups.map(name => (
            <StampGroup
              key={name}
              name={name}
              stamps={stamps.filter(({ group }) => group === name)}
              icon={stamps.find(({ id }) => organization.groups.some(g => g.name === name && g.iconId === id))}
              isSought={sought ? isSought : undefined}
              folded={collapsed.includes(name)}
              onFold={() => attempt(() => toggleGroup(name))}
              events={events}
            />
          ))}
          <StampTiles stamps={ungrouped.filter(isSought)} {...events} />
        </Part>
        <Part title={t('Tampons standard')}>
          <StampTiles stamps={standard.filter(isSought)} {...events} />
          {hiddenStandard.length > 0 && !sought && (
            <Button kind="plain" onClick={() => attempt(restoreStandardStamps)}>
              {t('Rétablir les tampons standard retirés ({n})', { n: hiddenStandard.length })}
            </Button>
          )}
        </Part>
        {sought && ![...stamps, ...standard].some(isSought) && <p className="hint">{t('Aucun tampon de ce nom.')}</p>}
      </div>
      <StampTransfers count={stamps.length} onCreate={create} />
      {menu && <ContextMenu {...menu} items={entriesFor(menu.stamp)} onClose={() => setMenu(null)} />}
    </div>
  );
}

interface PartProps {
  title: string;
  count?: number;
  beside?: ReactNode;
  children: ReactNode;
}

const Part = ({ title, count, beside, children }: PartProps) => (
  <section aria-label={title}>
    <header>
      <Heading icon="stamp" count={count}>
        {title}
      </Heading>
      {beside}
    </header>
    {children}
  </section>
);
