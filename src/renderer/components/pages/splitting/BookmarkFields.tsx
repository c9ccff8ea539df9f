/*
 * Shows the two conditions for splitting at bookmarks, a level and a text in the title. Both
 * values belong to the owner, and the levels on offer are drawn from the bookmarks it passes.
 */
import { type BookmarkEntry, levelsOf } from '../../../../core/pages/splitting/splitPart';
import { t } from '../../../i18n';
import { Row, Select } from '../../kit/controls/fields';

export interface BookmarkChoice {
  level: number;
  /** In their titles. */
  filter: string;
}

interface BookmarkFieldsProps extends BookmarkChoice {
  bookmarks: readonly BookmarkEntry[];
  /**
   * Gets the one field that changed; the owner has to keep the other.
   */
  onChange(change: Partial<BookmarkChoice>): void;
}

/** Which bookmarks give a file. */
export function BookmarkFields({ bookmarks, level, filter, onChange }: BookmarkFieldsProps) {
  return (
    <Row>
      <Select
        label={t('Niveau')}
        value={level}
        options={levelsOf(bookmarks).map(value => ({ value, label: `${value}` }))}
        onChange={level => onChange({ level })}
      />
      <label>
        {t('Nom contenant')}
        <input
          type="text"
          style={{ width: 160 }}
          placeholder={t('(tous)')}
          value={filter}
          onChange={({ target }) => onChange({ filter: target.value })}
        />
      </label>
    </Row>
  );
}
