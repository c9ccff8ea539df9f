import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Checkbox } from '../../kit/controls/fields';
import { onEnter } from '../../kit/keys/onEnter';

export interface TextQuestion {
  text: string;
  caseSensitive: boolean;
}

/** The pages on which a text stands, from 1. */
export interface FoundText {
  /** The key of the question. */
  key: string;
  pages: readonly number[];
}

/** Once another text is asked for, the answer no longer counts. */
export const textKey = ({ text, caseSensitive }: TextQuestion) => `${Number(caseSensitive)}${text.trim()}`;

interface TextSearchProps {
  question: TextQuestion;
  searching: boolean;
  onChange(change: Partial<TextQuestion>): void;
  onSearch(): void;
  /** In the field. The Tab key may only be passing. */
  onClick?(): void;
}

export function TextSearch({ question, searching, onChange, onSearch, onClick }: TextSearchProps) {
  const { text, caseSensitive } = question;
  const canStart = text.trim() !== '' && !searching;
  return (
    <>
      <input
        type="text"
        style={{ flex: '1 1 120px', width: 0 }}
        aria-label={t('Texte cherché')}
        placeholder={t('Ex. : Délibération n°')}
        value={text}
        onClick={onClick}
        onChange={({ target }) => onChange({ text: target.value })}
        onKeyDown={onEnter(() => canStart && onSearch())}
      />
      <Checkbox
        label={t('Respecter la casse')}
        title={t('Distinguer les majuscules des minuscules (« Arrêté » ne trouve pas « arrêté »)')}
        checked={caseSensitive}
        onChange={caseSensitive => onChange({ caseSensitive })}
      />
      <Button disabled={!canStart} onClick={onSearch}>
        {searching ? t('Recherche…') : t('Chercher')}
      </Button>
    </>
  );
}
