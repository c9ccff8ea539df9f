import './TagsPanel.css';
import { useMemo, useRef, useState } from 'react';
import { type TagNode, walkNodes } from '../../../../core/accessibility/tags/tagTree';
import { t } from '../../../i18n';
import type { IconName } from '../../../icons/Icon';
import { documentState } from '../../../state/document/document';
import { panelState } from '../../../state/frame/panels';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button, IconButton } from '../../kit/controls/Button';
import { buttonBar, pressable } from '../../kit/controls/buttonBar';
import { Checkbox } from '../../kit/controls/fields';
import { ContextMenu } from '../../kit/menus/Menu';
import { MenuButton } from '../../kit/menus/MenuButton';
import { PanelTitle } from '../../kit/PanelTitle';
import { enableTagging } from '../enableTagging';
import { selectZone } from '../readingOrder/editZones';
import { NewTag } from './NewTag';
import { SimilarTags } from './SimilarTags';
import { TagList } from './TagList';
import { TagSearchBox } from './TagSearchBox';
import { type TagCommands, tagCommands } from './tagCommands';
import { type Tags, useTags } from './useTags';
import { findZone, zoneLabel } from './zoneOfTag';

/** The structure that screen readers follow, as the next save would write it. */
export default function TagsPanel() {
  const app = useAppWindow();
  const tags = useTags();
  const [pageOnly, setPageOnly] = useState(true);
  const [role, setRole] = useState('P');
  const [menu, setMenu] = useState<{ x: number; y: number } | null>(null);
  const commands = tagCommands(tags, role);
  const { kids, reading, isBusy, selected } = tags;
  const zone = selected?.zone?.startsWith('auto-') ? undefined : selected?.zone;

  const panel = useRef<HTMLElement>(null);
  /** For buttons that go with what they do. */
  const keepFocus = () => panel.current?.focus();

  async function createRoot() {
    await commands.createRoot();
    keepFocus();
  }

  function showZone() {
    const found = zone && findZone(app, zone);
    if (!found) return;
    selectZone(app, found.pageId, found.zone);
    app.set(panelState, { open: 'readingOrder' });
  }

  return (
    <section ref={panel} tabIndex={-1} className="tags-panel" aria-label={t('Balises')}>
      <PanelTitle>{t('Balises — page {n}', { n: tags.pageIndex + 1 })}</PanelTitle>
      <ZonesNote kids={kids} onTagging={keepFocus} />
      {kids && <Toolbar tags={tags} commands={commands} />}
      <div className="tags-scope">
        <Checkbox label={t('Page affichée seulement')} checked={pageOnly} onChange={setPageOnly} />
        <Button
          kind="plain"
          title={t('Relire les balises (après d’autres modifications du document)')}
          {...pressable(!isBusy, tags.read)}
        >
          {t('Actualiser')}
        </Button>
      </div>
      {reading && kids && (
        <TagList
          tags={tags}
          kids={kids}
          spans={reading.spans}
          pageOnly={pageOnly}
          zoneLabel={id => zoneLabel(app, id)}
          onMenu={setMenu}
          onDelete={commands.remove}
        />
      )}
      {kids === null && (
        <div className="tags-missing">
          <p className="hint">
            {t(
              'Document sans balises. Traitement avancé › Baliser construit la structure du document, ou créez la racine pour baliser vous-même.',
            )}
          </p>
          <Button {...pressable(!isBusy, createRoot)}>{t('Créer la racine des balises')}</Button>
        </div>
      )}
      <div className="tags-tools">
        {kids && (
          <>
            <NewTag tags={tags} commands={commands} role={role} onRole={setRole} />
            <SimilarTags tags={tags} onNext={() => setPageOnly(false)} />
            <TagSearchBox tags={tags} />
          </>
        )}
        <p role="status" className="hint">
          {tags.status}
        </p>
      </div>
      {menu && (
        <ContextMenu
          {...menu}
          items={[
            { label: t('Nouvelle balise <{role}> dedans', { role }), onClick: commands.add },
            { label: t('Couper'), onClick: tags.cut },
            tags.cutKey && { label: t('Coller à la suite'), onClick: () => tags.paste(false) },
            tags.cutKey && { label: t('Coller comme enfant'), onClick: () => tags.paste(true) },
            tags.marked.size > 0 && { label: t('Fusionner les balises choisies'), onClick: commands.merge },
            null,
            { label: t('Propriétés…'), onClick: commands.changeProperties },
            {
              label: t('Rechercher les balises semblables'),
              onClick: () => tags.findSimilar(),
            },
            { label: t('Changer en artefact…'), onClick: commands.makeArtifact },
            zone && { label: t('Voir la zone de l’ordre de lecture'), onClick: showZone },
            null,
            { label: t('Supprimer la balise'), onClick: commands.remove },
          ]}
          onClose={() => setMenu(null)}
        />
      )}
    </section>
  );
}

function hasZone(kids: readonly TagNode[]) {
  for (const { zone } of walkNodes(kids)) if (zone) return true;
  return false;
}

/** Tags that were made of zones and corrected since would be lost by what it offers. */
function ZonesNote({ kids, onTagging }: { kids: readonly TagNode[] | null | undefined; onTagging(): void }) {
  const app = useAppWindow();
  const isIdle = useSlice(
    documentState,
    ({ extras: { tagging, readingZones = {} } }) =>
      !tagging && Object.values(readingZones).some(zones => zones.length > 0),
  );
  const isShownInTags = useMemo(() => isIdle && !!kids && hasZone(kids), [isIdle, kids]);
  if (!isIdle || isShownInTags) return null;
  const activate = async () => (await enableTagging(app)) && onTagging();
  return (
    <div className="tags-missing">
      <p className="hint">
        {t(
          'Des zones d’ordre de lecture sont tracées, mais le balisage par Ostrel PDF est arrêté : elles n’apparaîtront dans l’arbre qu’une fois le balisage activé.',
        )}
      </p>
      <Button onClick={activate}>{t('Activer le balisage')}</Button>
    </div>
  );
}

function Toolbar({ tags, commands }: { tags: Tags; commands: TagCommands }) {
  const { canChange, canPaste, canMerge, canAdd } = commands;
  const mergeTitle = t(
    'Ctrl + clic sur d’autres balises voisines pour les choisir, puis Fusionner : leur contenu passe dans la première',
  );
  const tools: [IconName, label: string, enabled: boolean, run: () => unknown, title?: string][] = [
    ['cut', t('Couper'), canChange, tags.cut],
    ['paste', t('Coller'), canPaste, () => tags.paste(false)],
    ['indentMore', t('Coller comme enfant'), canPaste, () => tags.paste(true)],
    ['combine', t('Fusionner'), canMerge, commands.merge, mergeTitle],
    ['properties', t('Propriétés…'), canChange, commands.changeProperties],
    ['delete', t('Supprimer'), canChange, commands.remove],
  ];
  return (
    <div role="toolbar" aria-label={t('Modifier les balises')} className="tags-bar" {...buttonBar('horizontal')}>
      {tools.map(([icon, label, enabled, run, title = label]) => (
        <IconButton key={icon} icon={icon} label={label} title={title} {...pressable(enabled, run)} />
      ))}
      <MenuButton
        label={t('Autres')}
        items={[
          { label: t('Artefact…'), disabled: !canChange, onClick: commands.makeArtifact },
          { label: t('Effacer la surbrillance'), disabled: !tags.selected, onClick: tags.clear },
          null,
          { label: t('Supprimer les balises vides'), disabled: !canAdd, onClick: commands.removeEmpty },
          { label: t('Baliser les annotations…'), disabled: !canAdd, onClick: commands.tagAnnotations },
        ]}
      />
    </div>
  );
}
