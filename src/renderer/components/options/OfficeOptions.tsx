import { t } from '../../i18n';
import {
  DEFAULT_STYLES,
  loadOfficeOptions,
  type StoredOfficeOptions,
  saveOfficeOptions,
} from '../../state/files/officeOptions';
import { Checkbox, optionsOf, Select } from '../kit/controls/fields';
import { useStoredFields } from '../kit/controls/optionControls';
import { Section } from '../kit/dialogs/Section';
import { BookmarkStyles } from './BookmarkStyles';

const BOOKMARKS = optionsOf<StoredOfficeOptions['bookmarks']>({
  headings: t('Tirés des titres (styles Titre 1, Titre 2…), une diapositive, une feuille Excel'),
  wordBookmarks: t('Tirés des signets du document Word'),
  styles: t('Tirés des styles choisis (Word), à leur niveau'),
  none: t('Aucun signet'),
});

export function OfficeOptions() {
  const [options, change] = useStoredFields(loadOfficeOptions, saveOfficeOptions);
  const { comments, bookmarks, styles, properties } = options;
  const chooseBookmarks = (bookmarks: StoredOfficeOptions['bookmarks']) =>
    change({ bookmarks, styles: bookmarks === 'styles' && styles.length === 0 ? [...DEFAULT_STYLES] : styles });

  return (
    <Section icon="file" title={t('Conversion des documents Office en PDF')}>
      <Checkbox
        label={t(
          'Reprendre les commentaires de Word, Excel et PowerPoint (annotations avec LibreOffice ; bulles dans la marge, fin de feuille avec Microsoft Office)',
        )}
        checked={comments}
        onChange={comments => change({ comments })}
      />
      <Select label={t('Signets du PDF')} value={bookmarks} options={BOOKMARKS} onChange={chooseBookmarks} />
      {bookmarks === 'styles' && <BookmarkStyles styles={styles} onChange={styles => change({ styles })} />}
      <Checkbox
        label={t(
          'Reprendre la catégorie, la société, le responsable et les propriétés personnalisées du document en champs personnalisés du PDF',
        )}
        checked={properties}
        onChange={properties => change({ properties })}
      />
    </Section>
  );
}
