/*
 * Edits the settings of one index: title, description, folders, excluded folders, words to ignore
 * and kinds of content. It saves nothing itself: a change builds a complete new settings object
 * from the present one and hands it to onChange. Title and description pass through drafts, while
 * lists and boxes report at once. Two small helpers serve the lists: one shows entries with a
 * button to remove them, the other takes in a new word.
 */
import { useState } from 'react';
import { CONTENT_KEYS, type ContentKind } from '../../../../core/search/indexedKinds';
import { WORKSTATION_INDEX } from '../../../../core/search/textIndex/indexPaths';
import {
  addStopWord,
  contentOf,
  type IndexSettings,
  indexTitle,
} from '../../../../core/search/textIndex/indexSettings';
import { t } from '../../../i18n';
import type { IndexSummary } from '../../../pdf/fileSearch/indexKeeper';
import { useAppWindow } from '../../../window/hooks';
import { Button, IconButton } from '../../kit/controls/Button';
import { useDraft } from '../../kit/controls/DraftInput';
import { Checkbox, Field, Row } from '../../kit/controls/fields';
import { Heading } from '../../kit/dialogs/Section';
import { onEnter } from '../../kit/keys/onEnter';
import { shownDate } from '../../kit/shownDate';

/**
 * Typed by ContentKind, so a kind added there without a label here does not compile.
 */
const CONTENT_LABELS: Readonly<Record<ContentKind, string>> = {
  bookmarks: t('Signets'),
  comments: t('Commentaires'),
  attachments: t('Pièces jointes'),
  signatures: t('Signatures'),
  fields: t('Champs de formulaire'),
  metadata: t('Métadonnées et propriétés personnalisées'),
};

interface IndexSettingsFieldsProps {
  location: string;
  index: IndexSummary;
  /**
   * Gets the whole settings, not just what changed.
   */
  onChange(settings: IndexSettings): void;
  attempt(action: () => Promise<unknown>): Promise<void>;
}

export function IndexSettingsFields({ location, index, onChange, attempt }: IndexSettingsFieldsProps) {
  const { platform } = useAppWindow();
  const { settings, fileCount } = index;
  // These settings may be absent from an index; they then count as empty.
  const { folders, excluded = [], stopWords = [], description = '', updated } = settings;
  const isWorkstation = location === WORKSTATION_INDEX;
  // Ticking one box writes this whole object back, so the settings then spell out the other kinds
  // too.
  const content = contentOf(settings);

  // Makes the click handler for either list of folders. With /a in the list, picking /b keeps /a
  // and /b, while picking /a again or picking nothing changes nothing. The check also keeps the
  // entries distinct, which Removable relies on.
  const addTo = (paths: readonly string[], keep: (paths: readonly string[]) => void) => () =>
    attempt(async () => {
      // The picker runs within attempt, so its failure is shown like that of a save.
      const folder = await platform.batch.pickFolder(t('Choisir un dossier'));
      if (folder !== null && !paths.includes(folder)) keep([...paths, folder]);
    });
  const keepFolders = (folders: readonly string[]) => onChange({ ...settings, folders });
  const keepExcluded = (excluded: readonly string[]) => onChange({ ...settings, excluded });

  // The title is trimmed before it is kept, the description below is kept as typed.
  const title = useDraft(isWorkstation ? indexTitle(settings) : indexTitle(settings, ''), typed =>
    onChange({ ...settings, title: typed.trim() }),
  );
  const about = useDraft(description, typed => onChange({ ...settings, description: typed }));

  // The line on the place, the count and the date joins just the parts that exist: an index that
  // was never updated has no date, and the filter drops the gap together with its dash. The hint
  // on relative paths is for indexes that have a file of their own to move, so the workstation's
  // index goes without it.
  return (
    <>
      <Field label={t('Titre')}>
        <input type="text" {...title} />
      </Field>
      <Field label={t('Description')}>
        <textarea rows={2} {...about} />
      </Field>
      <p className="hint" title={location}>
        {[
          `${t('Emplacement :')} ${isWorkstation ? t('données du logiciel sur ce poste') : location}`,
          t('{count} PDF', { count: fileCount }),
          updated && t('mis à jour le {date}', { date: shownDate(updated, 'medium') ?? '' }),
        ]
          .filter(Boolean)
          .join(' — ')}
      </p>
      {!isWorkstation && (
        <p className="hint">
          {t(
            'Les dossiers placés sous celui de l’index y sont notés par un chemin relatif : déplacez le dossier entier (index et documents), l’index suit.',
          )}
        </p>
      )}
      <Heading icon="folder">{t('Dossiers indexés (avec leurs sous-dossiers)')}</Heading>
      <Removable entries={folders} title={t('Retirer ce dossier de l’index')} onChange={keepFolders} />
      <Button onClick={addTo(folders, keepFolders)}>{t('Ajouter un dossier…')}</Button>
      <Heading icon="folder">{t('Dossiers exclus')}</Heading>
      <Removable entries={excluded} title={t('Ne plus exclure ce dossier')} onChange={keepExcluded} />
      <Button onClick={addTo(excluded, keepExcluded)}>{t('Exclure un dossier…')}</Button>
      <Heading icon="text">{t('Mots à ignorer')}</Heading>
      <p className="hint">{t('Ces mots ne sont pas cherchés dans cet index (casse respectée).')}</p>
      <Removable
        entries={stopWords}
        title={t('Retirer ce mot')}
        labelOf={w => t('Retirer « {w} »', { w })}
        onChange={stopWords => onChange({ ...settings, stopWords })}
      />
      <StopWordField onAdd={word => onChange({ ...settings, stopWords: addStopWord(stopWords, word) })} />
      <Heading icon="file">{t('Contenu indexé')}</Heading>
      <p className="hint">{t('Le texte des pages, et :')}</p>
      <div>
        {CONTENT_KEYS.map(kind => (
          <Checkbox
            key={kind}
            label={CONTENT_LABELS[kind]}
            checked={content[kind]}
            onChange={isOn => onChange({ ...settings, content: { ...content, [kind]: isOn } })}
          />
        ))}
      </div>
      <p className="hint">{t('Un contenu ajouté est relevé à la prochaine mise à jour.')}</p>
    </>
  );
}

interface RemovableProps {
  entries: readonly string[];
  /** Of the button that removes one. */
  title: string;
  /**
   * The name of a button for assistive technology. Buttons of one list share their title, so the
   * default adds the entry to tell them apart.
   */
  labelOf?(entry: string): string;
  /**
   * Gets the entries that remain, as a new array.
   */
  onChange(entries: string[]): void;
}

/**
 * Draws nothing for an empty list. An entry is both the key of its row and what the filter
 * compares, so the entries must be distinct: a second equal one would go with the first.
 */
const Removable = ({ entries, title, labelOf = entry => `${title} : ${entry}`, onChange }: RemovableProps) =>
  entries.length > 0 && (
    <ul className="index-entries">
      {entries.map(entry => (
        <li key={entry}>
          <span>{entry}</span>
          <IconButton
            icon="dismiss"
            title={title}
            label={labelOf(entry)}
            onClick={() => onChange(entries.filter(other => other !== entry))}
          />
        </li>
      ))}
    </ul>
  );

/**
 * Keeps the word being typed to itself until it is added, so typing does not touch the settings.
 */
function StopWordField({ onAdd }: { onAdd(word: string): void }) {
  const [word, setWord] = useState('');
  function add() {
    // The disabled button does not cover the Enter key, which comes here directly, so blank words
    // are turned away again.
    if (!word.trim()) return;
    // Passed on as typed; the parent has addStopWord work it into the list.
    onAdd(word);
    setWord('');
  }
  return (
    <Row>
      <input
        type="text"
        maxLength={128}
        aria-label={t('Mot à ignorer')}
        placeholder={t('le, la, les…')}
        value={word}
        onChange={({ target }) => setWord(target.value)}
        onKeyDown={onEnter(add)}
      />
      <Button disabled={!word.trim()} onClick={add}>
        {t('Ajouter')}
      </Button>
    </Row>
  );
}
