import type { ReactNode } from 'react';
import type { CreationProfile } from '../../../../core/creationProfiles/profile';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Field, RadioGroup, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { Heading } from '../../kit/dialogs/Section';
import type { CombineChoice, CombinePlace } from './combineChoice';

/** Where a new document goes: nowhere yet, beside the first file of the list, or into a folder of the user's choice. */
type Target = 'open' | 'beside' | 'folder';

export interface PlaceChoice extends Omit<CombineChoice, 'items' | 'destination'> {
  target: Target;
  /** The one chosen. */
  folder: string;
  fileName: string;
}

interface PlaceFieldsProps {
  choice: PlaceChoice;
  /** Of the open document; 0 without one. */
  pageCount: number;
  documentName: string;
  /** The folder of the first file; none when no file lies on disk. */
  firstFolder: string | undefined;
  /** In which the new document is saved; undefined while it is not known. */
  folder: string | undefined;
  onChange(change: Partial<PlaceChoice>): void;
  onPickFolder(): void;
  profiles: readonly CreationProfile[];
}

const hinted = (title: string, label: string): ReactNode => <span title={title}>{label}</span>;

export function PlaceFields(props: PlaceFieldsProps) {
  const { choice, pageCount, documentName, firstFolder, folder, onChange, onPickFolder, profiles } = props;
  const { place, page, bookmarks, keepExtension, target, fileName, profileId } = choice;
  const places: { value: CombinePlace; label: string }[] = [
    { value: 'new', label: t('Nouveau document') },
    { value: 'start', label: t('Au début') },
    { value: 'end', label: t('À la fin') },
    { value: 'before', label: t('Avant la page') },
    { value: 'after', label: t('Après la page') },
  ];
  const targets = [
    { value: 'open' as const, label: t('Ouvrir sans enregistrer') },
    {
      value: 'beside' as const,
      label: hinted(
        firstFolder ?? t('Aucun fichier de la liste n’est enregistré sur le disque.'),
        t('Dossier du premier fichier'),
      ),
      disabled: !firstFolder,
    },
    { value: 'folder' as const, label: t('Dossier choisi') },
  ];
  return (
    <div className="combine-place">
      <Heading icon="folder">{t('Emplacement')}</Heading>
      <Row>
        <RadioGroup
          label={t('Emplacement')}
          value={place}
          options={pageCount ? places : places.slice(0, 1)}
          onChange={place => onChange({ place })}
        />
        {(place === 'before' || place === 'after') && (
          <NumberField
            aria-label={t('Page')}
            value={page}
            min={1}
            max={pageCount}
            onChange={page => onChange({ page })}
          />
        )}
        {pageCount > 0 && (
          <p className="hint">
            {place === 'new' ? t('Seulement les fichiers de la liste') : t('dans « {name} »', { name: documentName })}
          </p>
        )}
      </Row>
      <Row>
        <Checkbox
          label={t('Un signet par fichier (à son nom, avec ses propres signets en dessous)')}
          checked={bookmarks}
          onChange={bookmarks => onChange({ bookmarks })}
        />
        {bookmarks && (
          <Checkbox
            label={t('Garder l’extension dans le nom du signet')}
            checked={keepExtension}
            onChange={keepExtension => onChange({ keepExtension })}
          />
        )}
      </Row>
      {place === 'new' && (
        <>
          <Row>
            <Select
              label={t('Profil de création')}
              title={t(
                'Propriétés, vue à l’ouverture, filigrane, en-tête et pied de page… du profil, appliqués au document combiné.',
              )}
              value={profileId}
              options={[
                { value: undefined, label: t('aucun') },
                ...profiles.map(({ id, name }) => ({ value: id, label: name })),
              ]}
              onChange={profileId => onChange({ profileId })}
            />
          </Row>
          <Heading icon="folder">{t('Destination')}</Heading>
          <Row>
            <RadioGroup
              label={t('Destination')}
              value={target}
              options={targets}
              onChange={target => onChange({ target })}
            />
            <Button onClick={onPickFolder}>{t('Choisir le dossier…')}</Button>
          </Row>
          {target !== 'open' && (
            <Field
              label={t('Nom du fichier')}
              hint={
                folder
                  ? t(
                      'Enregistré dans {folder}, puis ouvert (un fichier du même nom n’est jamais remplacé : « (2) » est ajouté).',
                      { folder },
                    )
                  : t('Choisissez le dossier de destination.')
              }
            >
              <input
                aria-label={t('Nom du fichier combiné')}
                value={fileName}
                onChange={({ target }) => onChange({ fileName: target.value })}
              />
            </Field>
          )}
        </>
      )}
    </div>
  );
}
