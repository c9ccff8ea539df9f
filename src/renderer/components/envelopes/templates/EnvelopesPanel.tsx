/*
 * Lists the envelope templates with their actions and offers to bring back supplied ones that were
 * hidden. The list comes from useEnvelopeTemplates, while the thumbnail size and the open context
 * menu are state of the panel. One menu serves the whole list and remembers the template it was
 * opened on. Buttons, double clicks and menu items lead to the same functions of templateActions,
 * so an entry keeps no state of its own.
 */
import './EnvelopesPanel.css';
import { useState } from 'react';
import type { EnvelopeTemplate } from '../../../../core/envelopes/template';
import { t } from '../../../i18n';
import { restoreBuiltinEnvelopes, useEnvelopeTemplates } from '../../../state/envelopes/envelopeTemplates';
import { storedWord } from '../../../state/storage/storage';
import { useAppWindow } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { Button, IconButton } from '../../kit/controls/Button';
import { Checkbox } from '../../kit/controls/fields';
import { ContextMenu } from '../../kit/menus/Menu';
import { PanelTitle } from '../../kit/PanelTitle';
import { Thumbnail } from '../Thumbnail';
import { copyTemplate, createTemplate, editTemplate, newEnvelopeFrom, removeTemplate } from './templateActions';

/** "1": they are large. */
const thumbnailSize = storedWord('ostrel.enveloppes.grandesVignettes', ['0', '1']);

/**
 * Has to stay the default export: feature.tsx loads this module with lazy, which renders the
 * default.
 */
export default function EnvelopesPanel() {
  const app = useAppWindow();
  const { templates, hasHidden } = useEnvelopeTemplates();
  // Passed as a function, so the stored word is read at the first render and not each time the
  // panel is drawn.
  const [isLarge, setLarge] = useState(() => thumbnailSize.load() === '1');
  // Null means that no menu is open. The template is kept with the place of the click, because the
  // menu is drawn by the panel and not by the entry.
  const [menu, setMenu] = useState<{ x: number; y: number; template: EnvelopeTemplate } | null>(null);

  // Stores the choice besides showing it: true is written as '1', which the initial state compares
  // with when the panel is mounted again.
  function resize(isLarge: boolean) {
    thumbnailSize.save(isLarge ? '1' : '0');
    setLarge(isLarge);
  }
  return (
    <div className="envelopes-panel">
      <PanelTitle>{t('Enveloppes')}</PanelTitle>
      <div>
        <Button onClick={() => createTemplate(app)}>{t('Nouvelle enveloppe…')}</Button>
        <Checkbox label={t('Grandes vignettes')} checked={isLarge} onChange={resize} />
        <p className="hint">{t('Double-cliquez sur une enveloppe pour préparer un envoi avec elle.')}</p>
        {templates.length === 0 && <p className="hint">{t('Aucune enveloppe.')}</p>}
        <ul>
          {templates.map(template => (
            <Entry
              key={template.id}
              template={template}
              isLarge={isLarge}
              onMenu={at => setMenu({ ...at, template })}
            />
          ))}
        </ul>
        {hasHidden && (
          <Button onClick={() => app.run(t('retour des enveloppes fournies'), async () => restoreBuiltinEnvelopes())}>
            {t('Rétablir les enveloppes fournies')}
          </Button>
        )}
      </div>
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={[
            { label: t('Utiliser cette enveloppe…'), onClick: () => newEnvelopeFrom(app, menu.template) },
            !menu.template.builtin && { label: t('Modifier…'), onClick: () => editTemplate(app, menu.template) },
            { label: t('Copier'), onClick: () => copyTemplate(app, menu.template) },
            null,
            {
              label: menu.template.builtin ? t('Masquer (enveloppe fournie)') : t('Supprimer'),
              // One call for both labels: removeTemplate looks at builtin itself and words its
              // question accordingly.
              onClick: () => removeTemplate(app, menu.template),
            },
          ]}
          onClose={() => setMenu(null)}
        />
      )}
    </div>
  );
}

interface EntryProps {
  template: EnvelopeTemplate;
  isLarge: boolean;
  /**
   * Gets the place of the click in the viewport; the panel adds the template.
   */
  onMenu(at: { x: number; y: number }): void;
}

/**
 * Builtin templates get no edit button here, as they get no edit item in the menu; copying one
 * gives a template that can be changed. A double click that lands in a button is left to that
 * button, so two quick clicks on the copy button don't open a new envelope as well.
 */
function Entry({ template, isLarge, onMenu }: EntryProps) {
  const app = useAppWindow();
  const { name, description, fields, builtin } = template;
  return (
    <li
      className={classes('envelope-entry', isLarge && 'large')}
      title={description || undefined}
      onDoubleClick={({ target }) => (target as Element).closest('button') || newEnvelopeFrom(app, template)}
      onContextMenu={click => {
        // Keeps the default context menu from opening along with the panel's own.
        click.preventDefault();
        onMenu({ x: click.clientX, y: click.clientY });
      }}
    >
      <Thumbnail template={template} width={isLarge ? 150 : 72} />
      <div className="envelope-texts">
        <strong>{name}</strong>
        {description && <p className="hint">{description}</p>}
        {fields.length > 0 && <p className="hint">{t('Champs : {list}', { list: fields.join(', ') })}</p>}
      </div>
      <div className="envelope-buttons">
        <Button kind="primary" onClick={() => newEnvelopeFrom(app, template)}>
          {t('Utiliser')}
        </Button>
        {!builtin && <IconButton icon="edit" label={t('Modifier')} onClick={() => editTemplate(app, template)} />}
        <IconButton icon="copy" label={t('Copier')} onClick={() => copyTemplate(app, template)} />
        <IconButton
          icon="dismiss"
          label={
            builtin ? t('Masquer cette enveloppe fournie (Rétablir la fait revenir)') : t('Supprimer cette enveloppe')
          }
          onClick={() => removeTemplate(app, template)}
        />
      </div>
    </li>
  );
}
