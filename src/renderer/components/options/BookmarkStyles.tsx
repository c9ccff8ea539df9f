import './BookmarkStyles.css';
import { useState } from 'react';
import type { BookmarkStyle } from '../../../bridge/officeOptions';
import type { ParagraphStyle } from '../../../core/office/paragraphStyles';
import { styleLabel } from '../../../core/office/styleNames';
import { t } from '../../i18n';
import { inCreationWorker } from '../../pdf/creation/inCreationWorker';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Row, Select } from '../kit/controls/fields';
import { onEnter } from '../kit/keys/onEnter';

const LEVELS = [1, 2, 3, 4, 5, 6].map(level => ({ value: level, label: `${level}` }));

interface BookmarkStylesProps {
  styles: BookmarkStyle[];
  onChange(styles: BookmarkStyle[]): void;
}

/** The paragraph styles that become bookmarks. */
export function BookmarkStyles({ styles, onChange }: BookmarkStylesProps) {
  const [typed, setTyped] = useState('');

  function add(name: string) {
    const style = name.trim();
    const isThere = styles.some(entry => entry.style.toLowerCase() === style.toLowerCase());
    if (style && !isThere) onChange([...styles, { style, level: 1 }]);
  }
  function addTyped() {
    add(typed);
    setTyped('');
  }
  return (
    <div className="bookmark-styles">
      <p className="hint">
        {t(
          'Chaque paragraphe écrit dans l’un de ces styles devient un signet, au niveau donné (1 : premier niveau). Excel et PowerPoint gardent un signet par feuille ou par diapositive.',
        )}
      </p>
      <ul>
        {styles.map((entry, index) => (
          <li key={entry.style}>
            <span>{styleLabel(entry.style)}</span>
            <Select
              label={t('Niveau')}
              value={entry.level}
              options={LEVELS}
              onChange={level => onChange(styles.with(index, { ...entry, level }))}
            />
            <Button onClick={() => onChange(styles.toSpliced(index, 1))}>{t('Retirer')}</Button>
          </li>
        ))}
      </ul>
      <Row>
        <input
          aria-label={t('Nom du style')}
          placeholder={t('Nom du style (ex. Titre 1, Article)')}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={onEnter(addTyped)}
        />
        <Button disabled={!typed.trim()} onClick={addTyped}>
          {t('Ajouter')}
        </Button>
      </Row>
      <StylesOfDocument onAdd={add} />
    </div>
  );
}

/** Reads which styles a document has, and offers them. */
function StylesOfDocument({ onAdd }: { onAdd(name: string): void }) {
  const { platform } = useAppWindow();
  const [found, setFound] = useState<ParagraphStyle[]>([]);
  const [note, setNote] = useState('');

  async function read() {
    const filter = { name: t('Documents Word'), extensions: ['docx', 'docm', 'odt'] };
    const [picked] = await platform.batch.pickFiles(t('Document Word dont lire les styles'), [filter], false);
    if (!picked) return;
    const { name, bytes } = await platform.readFile(picked.location);
    const read = await inCreationWorker(undefined, 'paragraphStyles', [bytes]);
    setFound(read);
    setNote(
      read.length
        ? t('{n} style(s) de paragraphe dans « {name} ».', { n: read.length, name })
        : t('Aucun style de paragraphe lu dans « {name} ».', { name }),
    );
  }
  return (
    <>
      <Row>
        <Button onClick={() => read().catch(error => setNote(describeLoadError(error)))}>
          {t('Lire les styles d’un document…')}
        </Button>
        {found.length > 0 && (
          <Select
            aria-label={t('Styles du document')}
            value=""
            options={[
              { value: '', label: t('Ajouter un style du document…') },
              ...found.map(({ name, label }) => ({ value: name, label })),
            ]}
            onChange={onAdd}
          />
        )}
      </Row>
      {note && <p role="status">{note}</p>}
    </>
  );
}
