import { useState } from 'react';
import { type TocOptions, tocPresets } from '../../../../core/pages/toc/tocOptions';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Row } from '../../kit/fields';
import { onEnter } from '../../kit/onEnter';
import { loadTocFormats, saveTocFormats, type TocFormat } from './tocFormats';

const PRESETS: readonly TocFormat[] = tocPresets();

interface FormatFieldsProps {
  options: TocOptions;
  onChoose(options: TocOptions): void;
  /** Why a format was not saved; empty once one was. */
  onTrouble(text: string): void;
}

/** The ready-made looks, and those that the user keeps under names of his own. */
export function FormatFields({ options, onChoose, onTrouble }: FormatFieldsProps) {
  const [own, setOwn] = useState(loadTocFormats);
  const [chosen, setChosen] = useState('');
  const [name, setName] = useState('');

  function keep(formats: readonly TocFormat[], chosen: string) {
    setOwn([...formats]);
    saveTocFormats(formats);
    setChosen(chosen);
  }
  function choose(name: string) {
    setChosen(name);
    const format = [...PRESETS, ...own].find(format => format.name === name);
    if (format) onChoose(format.options);
  }
  function save() {
    const wanted = name.trim();
    if (!wanted) return onTrouble(t('Donnez un nom au format à enregistrer.'));
    if (PRESETS.some(preset => preset.name === wanted))
      return onTrouble(t('Ce nom est celui d’un format prêt : choisissez-en un autre.'));
    keep([...own.filter(format => format.name !== wanted), { name: wanted, options }], wanted);
    setName('');
    onTrouble('');
  }

  const list = (label: string, formats: readonly TocFormat[]) =>
    formats.length > 0 && (
      <optgroup label={label}>
        {formats.map(({ name }) => (
          <option key={name}>{name}</option>
        ))}
      </optgroup>
    );
  return (
    <>
      <Row>
        <label className="labelled">
          {t('Format')}
          <select value={chosen} onChange={({ target }) => choose(target.value)}>
            <option value="">—</option>
            {list(t('Formats prêts'), PRESETS)}
            {list(t('Mes formats'), own)}
          </select>
        </label>
        <Button
          disabled={!own.some(format => format.name === chosen)}
          onClick={() =>
            keep(
              own.filter(format => format.name !== chosen),
              '',
            )
          }
        >
          {t('Supprimer le format')}
        </Button>
      </Row>
      <Row>
        <input
          type="text"
          aria-label={t('Nom du format à enregistrer')}
          placeholder={t('Nom du format')}
          value={name}
          onChange={({ target }) => setName(target.value)}
          onKeyDown={onEnter(save)}
        />
        <Button onClick={save}>{t('Enregistrer le format')}</Button>
      </Row>
    </>
  );
}
