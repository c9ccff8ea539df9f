import { t } from '../../i18n';
import { type DocOptions, loadDocOptions, saveDocOptions } from '../../state/files/docOptions';
import { provided } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { Checkbox, Field, optionsOf, Select } from '../kit/controls/fields';
import { hinted, useStoredFields } from '../kit/controls/optionControls';
import { Section } from '../kit/dialogs/Section';

const CLEANING = optionsOf({
  never: t('jamais (rien ne change)'),
  mail: t('avant un envoi par e-mail'),
  save: t('après chaque enregistrement'),
});

/** Each setting comes with the feature that it is for. */
export function DocumentOption() {
  const { commands, panels } = useSlice(provided);
  const [options, change] = useStoredFields(loadDocOptions, saveDocOptions);
  const flag = (field: Exclude<keyof DocOptions, 'proposeClean' | 'imageEditor'>, text: string, hint: string) => (
    <Checkbox label={hinted(text, hint)} checked={options[field]} onChange={checked => change({ [field]: checked })} />
  );

  return (
    <Section icon="file" title={t('Document et liens')}>
      {commands.advancedEdit &&
        flag(
          'askEditable',
          t('« Rendre éditable » : expliquer avant de convertir'),
          t('(décoché : conversion directe)'),
        )}
      {commands.sanitize && (
        <Field label={t('Proposer « Nettoyer le document »')}>
          <Select value={options.proposeClean} options={CLEANING} onChange={proposeClean => change({ proposeClean })} />
        </Field>
      )}
      {flag(
        'askWebLinks',
        t('Demander avant d’ouvrir un lien vers internet'),
        t('(décoché : le navigateur s’ouvre directement)'),
      )}
      {panels.layers &&
        flag(
          'saveLayerState',
          t('Enregistrer dans le fichier l’affichage des calques choisi dans le volet Calques'),
          t('(décoché : rien ne change, le fichier garde son propre état)'),
        )}
      {commands.saveRevision &&
        flag(
          'keepRevisions',
          t('Conserver les révisions : chaque enregistrement ajoute une révision au fichier'),
          t('(les versions précédentes restent dans le fichier, qui grossit : Traitement avancé › Versions)'),
        )}
      {flag(
        'saveNotice',
        t('Confirmer chaque enregistrement par un message bref sous le ruban'),
        t('(décoché : seul le message de la barre d’état reste)'),
      )}
      {commands.editImageExternal && (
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
      )}
    </Section>
  );
}
