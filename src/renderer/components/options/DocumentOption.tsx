import { useState } from 'react';
import { t } from '../../i18n';
import { type DocOptions, loadDocOptions, saveDocOptions } from '../../state/docOptions';
import { Checkbox, Field, optionsOf, Select } from '../kit/fields';
import { Heading } from '../kit/Section';

const CLEANING = optionsOf({
  never: t('jamais (rien ne change)'),
  mail: t('avant un envoi par e-mail'),
  save: t('après chaque enregistrement'),
});

export function DocumentOption() {
  const [options, setOptions] = useState(loadDocOptions);
  function change(fields: Partial<DocOptions>) {
    // What another tab has chosen meanwhile stays.
    saveDocOptions({ ...loadDocOptions(), ...fields });
    setOptions({ ...options, ...fields });
  }
  const flag = (field: Exclude<keyof DocOptions, 'proposeClean' | 'imageEditor'>, text: string, hint: string) => (
    <Checkbox
      label={
        <>
          {text} <span className="hint">{hint}</span>
        </>
      }
      checked={options[field]}
      onChange={checked => change({ [field]: checked })}
    />
  );

  return (
    <>
      <Heading>{t('Document et liens')}</Heading>
      {flag(
        'askEditable',
        t('« Rendre éditable » : expliquer avant de convertir'),
        t('(décoché : conversion directe)'),
      )}
      <Field label={t('Proposer « Nettoyer le document »')}>
        <Select value={options.proposeClean} options={CLEANING} onChange={proposeClean => change({ proposeClean })} />
      </Field>
      {flag(
        'askWebLinks',
        t('Demander avant d’ouvrir un lien vers internet'),
        t('(décoché : le navigateur s’ouvre directement)'),
      )}
      {flag(
        'saveLayerState',
        t('Enregistrer dans le fichier l’affichage des calques choisi dans le volet Calques'),
        t('(décoché : rien ne change, le fichier garde son propre état)'),
      )}
      {flag(
        'keepRevisions',
        t('Conserver les révisions : chaque enregistrement ajoute une révision au fichier'),
        t('(les versions précédentes restent dans le fichier, qui grossit : Traitement avancé › Versions)'),
      )}
      {flag(
        'saveNotice',
        t('Confirmer chaque enregistrement par un message bref sous le ruban'),
        t('(décoché : seul le message de la barre d’état reste)'),
      )}
      <Field
        label={t('Programme pour modifier les images')}
        hint={t('(chemin complet d’un programme .exe, par exemple C:\\Program Files\\GIMP 2\\bin\\gimp-2.10.exe)')}
      >
        <input
          placeholder={t('Paint (par défaut)')}
          value={options.imageEditor}
          onChange={event => change({ imageEditor: event.target.value })}
        />
      </Field>
    </>
  );
}
