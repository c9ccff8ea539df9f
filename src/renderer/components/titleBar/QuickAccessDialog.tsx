import './QuickAccessDialog.css';
import { useState } from 'react';
import { plain, plainWords } from '../../../shared/withoutAccents';
import { locale, t } from '../../i18n';
import {
  loadQuickAccess,
  MOST_QUICK_TOOLS,
  moveQuickTool,
  QUICK_DEFAULT,
  type QuickMode,
  saveQuickAccess,
  withQuickTool,
} from '../../state/frame/quickAccess';
import { Button } from '../kit/controls/Button';
import { optionsOf, Row, Select } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { QUICK_TOOLS, quickLabel } from './quickTools';

const MODES = optionsOf<QuickMode>({ normal: t('Document (mode normal)'), advanced: t('Édition avancée') });

function toolsFor(mode: QuickMode, search: string) {
  const words = plainWords(search);
  const ids = Object.entries(QUICK_TOOLS[mode])
    .filter(([, { label, description = '' }]) => words.every(word => plain(`${label} ${description}`).includes(word)))
    .map(([id]) => id);
  const { compare } = new Intl.Collator(locale);
  return mode === 'normal' ? ids.sort((a, b) => compare(quickLabel(mode, a), quickLabel(mode, b))) : ids;
}

/** Nothing is saved before "OK". */
export default function QuickAccessDialog({ initialMode, onClose }: { initialMode: QuickMode; onClose(): void }) {
  const [setting, setSetting] = useState(loadQuickAccess);
  const [mode, setMode] = useState(initialMode);
  const [search, setSearch] = useState('');
  const [chosen, choose] = useState('');
  const list = setting[mode];
  const others = toolsFor(mode, search).filter(id => !list.includes(id));
  const place = list.indexOf(chosen);

  const setList = (ids: readonly string[]) => setSetting({ ...setting, [mode]: ids });
  const canAdd = others.includes(chosen) && list.length < MOST_QUICK_TOOLS;
  const add = () => canAdd && setList(withQuickTool(list, chosen, true));
  const remove = () => setList(withQuickTool(list, chosen, false));
  function save() {
    saveQuickAccess(setting);
    onClose();
  }

  const toolList = (label: string, ids: readonly string[], act: () => void) => (
    <select
      size={14}
      aria-label={label}
      value={ids.includes(chosen) ? chosen : ''}
      onChange={event => choose(event.target.value)}
      onDoubleClick={act}
      onKeyDown={({ key, repeat }) => key === 'Enter' && !repeat && act()}
    >
      <option value="" hidden />
      {ids.map(id => (
        <option key={id} value={id} title={QUICK_TOOLS[mode][id]?.description}>
          {quickLabel(mode, id)}
        </option>
      ))}
    </select>
  );

  return (
    <Dialog
      title={t('Personnaliser la barre d’outils Accès rapide')}
      size="medium"
      onClose={onClose}
      answer={{ label: t('OK'), give: save }}
      aside={<Button onClick={() => setList(QUICK_DEFAULT)}>{t('Rétablir la barre d’origine')}</Button>}
    >
      <Row>
        {t('Barre de')}
        <Select
          aria-label={t('Barre de')}
          value={mode}
          options={MODES}
          onChange={next => {
            setMode(next);
            choose('');
          }}
        />
      </Row>
      <div className="quick-lists">
        <input
          autoFocus
          placeholder={t('Rechercher une commande')}
          aria-label={t('Rechercher une commande')}
          value={search}
          onChange={event => setSearch(event.target.value)}
          // Who searches has not answered yet.
          onKeyDown={press => press.key === 'Enter' && press.preventDefault()}
        />
        {toolList(t('Outils disponibles'), others, add)}
        <div>
          <Button disabled={!canAdd} onClick={add}>
            {t('Ajouter »')}
          </Button>
          <Button disabled={place < 0} onClick={remove}>
            {t('« Retirer')}
          </Button>
          <Button disabled={place <= 0} onClick={() => setList(moveQuickTool(list, chosen, -1))}>
            {t('Monter')}
          </Button>
          <Button
            disabled={place < 0 || place === list.length - 1}
            onClick={() => setList(moveQuickTool(list, chosen, 1))}
          >
            {t('Descendre')}
          </Button>
        </div>
        <p className="hint">{t('Outils de la barre, de gauche à droite')}</p>
        {toolList(t('Outils de la barre'), list, remove)}
      </div>
      <p className="hint">
        {t(
          'Un clic droit sur un bouton du ruban l’ajoute aussi à la barre ; un clic droit sur un bouton de la barre l’en retire. La barre de l’édition avancée s’affiche pendant l’édition avancée.',
        )}
      </p>
    </Dialog>
  );
}
