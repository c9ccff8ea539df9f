import { useState } from 'react';
import { t } from '../../../i18n';
import { saveAuthor } from '../../../state/comments/author';
import {
  authorColorsOn,
  type CommentPrefs,
  commentPrefs,
  DEFAULT_COMMENT_PREFS,
  noteAfterDrawing,
  setAuthorColors,
  setNoteAfterDrawing,
} from '../../../state/comments/commentPrefs';
import { resetToolDefaults } from '../../../state/comments/toolDefaults';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Field, optionsOf, Row, Select } from '../../kit/controls/fields';
import { useStored } from '../../kit/controls/optionControls';
import { Section } from '../../kit/dialogs/Section';
import { AuthorInput } from '../AuthorInput';
import { TextBoxDefaults } from './TextBoxDefaults';

const HOVER = optionsOf<CommentPrefs['hoverOpen']>({
  off: t('non'),
  notMarkups: t('oui, sauf surlignages, soulignements et barrés'),
  all: t('oui, pour tous'),
});

export function CommentOptions() {
  // What it shows is read again once everything is as it was.
  const [resets, setResets] = useState(0);
  return <CommentOptionsAsStored key={resets} onReset={() => setResets(resets + 1)} />;
}

function CommentOptionsAsStored({ onReset }: { onReset(): void }) {
  const app = useAppWindow();
  const prefs = useSlice(commentPrefs);
  const [colors, setColors] = useStored(authorColorsOn, setAuthorColors);
  const [opensNote, setOpensNote] = useStored(noteAfterDrawing, setNoteAfterDrawing);
  const change = (changed: Partial<CommentPrefs>) => app.set(commentPrefs, changed);
  const flag = (field: 'shapeText' | 'areaText' | 'keepTools' | 'notesInMargin', label: string) => (
    <Checkbox label={label} checked={prefs[field]} onChange={on => change({ [field]: on })} />
  );

  async function preferAccount(systemAuthor: boolean) {
    change({ systemAuthor });
    const name = systemAuthor && (await app.platform.userName().catch(() => ''));
    if (name) saveAuthor(app, name);
  }
  function reset() {
    setAuthorColors(false);
    setNoteAfterDrawing(false);
    change(DEFAULT_COMMENT_PREFS);
    resetToolDefaults();
    onReset();
  }

  return (
    <Section icon="comment" title={t('Commentaires')}>
      <Checkbox
        label={t('Une couleur propre à chaque auteur (nouveaux commentaires, noms dans la liste des commentaires)')}
        checked={colors}
        onChange={setColors}
      />
      <Checkbox
        label={t('Toujours utiliser le nom de l’utilisateur de Windows comme auteur')}
        checked={prefs.systemAuthor}
        onChange={preferAccount}
      />
      <Checkbox
        label={t('Ouvrir une note après un dessin (forme, ligne, crayon) pour le commenter')}
        checked={opensNote}
        onChange={setOpensNote}
      />
      {flag(
        'shapeText',
        t('Recopier dans la note le texte entouré par un rectangle, une ellipse, un polygone ou un nuage'),
      )}
      {flag('areaText', t('Recopier dans la note le texte d’une zone surlignée'))}
      {flag(
        'keepTools',
        t('Garder l’outil après usage (note, zone de texte, légende, tampon), au lieu de revenir à Sélectionner'),
      )}
      <Select
        label={t('Ouvrir la fenêtre d’un commentaire au survol')}
        value={prefs.hoverOpen}
        options={HOVER}
        onChange={hoverOpen => change({ hoverOpen })}
      />
      {flag('notesInMargin', t('Fenêtres des notes alignées dans la marge, à droite de la page'))}
      <TextBoxDefaults />
      <p className="hint">
        {t(
          'Les réglages de chaque outil (couleur, épaisseur, trait, opacité, police…) sont retenus d’une session à l’autre.',
        )}
      </p>
      <Row>
        <Button onClick={reset}>{t('Rétablir les valeurs par défaut')}</Button>
        <span className="hint">{t('Ces options, et les réglages retenus pour chaque outil.')}</span>
      </Row>
    </Section>
  );
}

export const AuthorOption = () => (
  <Section icon="comment" title={t('Auteur')}>
    <Field label={t("Nom d'auteur des commentaires")}>
      <AuthorInput />
    </Field>
  </Section>
);
