import './FolderSearchDialog.css';
import { useRef, useState } from 'react';
import type { FileHit } from '../../../../core/search/fileHits';
import { t } from '../../../i18n';
import type { FolderSearchProgress } from '../../../pdf/fileSearch/searchFiles';
import type { SearchPlace } from '../../../state/search/folderSearch';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row, Trouble } from '../../kit/controls/fields';
import { Proposals } from '../../kit/controls/Proposals';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { PROPOSING } from '../../kit/keys/focus';
import type { Choices } from './folderQuery';
import { HitList, type HitOrder } from './HitList';
import { IndexChoices, useIndexUpdate } from './IndexChoices';
import { PropertyCriteriaEditor } from './PropertyCriteriaEditor';
import { type FolderSearch, type FolderSearching, useFolderSearch } from './useFolderSearch';

const CHOICES: readonly [keyof Choices, label: string, title?: string][] = [
  ['caseSensitive', t('Respecter la casse')],
  ['wholeWord', t('Mot entier')],
  ['fuzzy', t('Approximative'), t('Trouve aussi les mots à une lettre près (deux pour les mots longs)')],
  [
    'exactOnTop',
    t('Exactes d’abord'),
    t('Les correspondances exactes en tête de la liste, puis les mots approchés (sinon : dans l’ordre des pages)'),
  ],
  [
    'stem',
    t('Même racine'),
    t('Trouve aussi les mots de même racine : « délibération » trouve « délibérer », « délibérés »… (français)'),
  ],
  [
    'operators',
    t('Opérateurs (& | - ^ ( ) 10..20)'),
    t(
      'ET : & · OU : | · SAUF : - ou ~ · OU exclusif : ^ · parenthèses · « expression exacte » · plage de nombres : 1000..5000',
    ),
  ],
  ['bookmarks', t('Signets')],
  ['comments', t('Commentaires')],
];

interface PlacePicking {
  /** Null when the user cancels. */
  pickFolder(recursive: boolean): Promise<SearchPlace | null>;
  pickFiles(): Promise<SearchPlace | null>;
  openDocuments(): Promise<SearchPlace>;
}

export interface FolderSearchActions extends PlacePicking, Pick<FolderSearching, 'search'> {
  onClose(): void;
  onOpenHit(hit: FileHit): void;
  onExport(hits: readonly FileHit[], format: 'csv' | 'pdf', query: string): void;
}

interface FolderSearchDialogProps extends FolderSearchActions, FolderSearching {
  /** While it is not, it shows nothing, and keeps all. */
  isOpen: boolean;
  /** The PDF files of the portfolio that is open. */
  portfolio: SearchPlace | null;
}

export function FolderSearchDialog({ isOpen, ...props }: FolderSearchDialogProps) {
  const { indexes } = props;
  const search = useFolderSearch(props);
  const { query, indexMode, progress, result, shown, error } = search;
  const field = useRef<HTMLInputElement>(null);
  const [recursive, setRecursive] = useState(true);
  const [order, setOrder] = useState<HitOrder>('files');
  const indexUpdate = useIndexUpdate(indexes, search.setError);
  if (!isOpen) return null;

  const aside = result && result.hits.length > 0 && (
    <>
      <Button title={t('Tableau pour Excel')} onClick={() => props.onExport(result.hits, 'csv', query)}>
        {t('Enregistrer en CSV…')}
      </Button>
      <Button
        title={t('Liste imprimable : fichiers, pages et extraits, mots trouvés en gras')}
        onClick={() => props.onExport(result.hits, 'pdf', query)}
      >
        {t('Enregistrer en PDF…')}
      </Button>
    </>
  );

  return (
    <Dialog
      title={t('Rechercher dans des PDF')}
      size="large"
      className="folder-search"
      onClose={props.onClose}
      closeLabel={t('Fermer')}
      answer={{ label: t('Rechercher'), give: search.start, disabled: !!progress }}
      aside={aside}
    >
      <search>
        <input
          {...PROPOSING}
          ref={field}
          type="search"
          autoFocus
          aria-label={t('Rechercher')}
          placeholder={t('mot ; autre expression')}
          value={query}
          onChange={({ target }) => search.setQuery(target.value)}
        />
        {/* Later they would lie over the choices below. */}
        <Proposals field={field} text={query} write={search.setQuery} entries={search.history} byClick={!query} />
        <ChoiceBoxes search={search} />
        <PlaceButtons {...props} search={search} recursive={recursive} onRecursive={setRecursive} />
        {indexes && (
          <IndexChoices indexes={indexes} mode={indexMode} onMode={search.setIndexMode} update={indexUpdate} />
        )}
        {!indexMode && (
          <p className="hint">
            {search.place
              ? t('{where} — {length} PDF', { where: search.place.where, length: search.place.files.length })
              : t('Aucun emplacement choisi.')}
          </p>
        )}
        <Section icon="file" title={t('Propriétés du document')}>
          <PropertyCriteriaEditor criteria={search.criteria} onChange={search.setCriteria} />
        </Section>
        <Button
          kind="plain"
          className="hint"
          title={t('Effacer la liste des derniers mots cherchés')}
          disabled={search.history.length === 0}
          onClick={search.forgetHistory}
        >
          {t('Effacer l’historique')}
        </Button>
      </search>
      <div className="folder-hits">
        {result?.ignored && result.ignored.length > 0 && (
          <p className="hint">{t('Mots ignorés par l’index : {words}', { words: result.ignored.join(', ') })}</p>
        )}
        {progress && <ProgressLine {...progress} onStop={search.stop} />}
        <Trouble>{error}</Trouble>
        {shown ? (
          <HitList result={shown} order={order} onOrder={setOrder} onOpenHit={props.onOpenHit} />
        ) : (
          !progress && <p className="hint">{t('Les résultats de la recherche s’affichent ici.')}</p>
        )}
      </div>
    </Dialog>
  );
}

function ChoiceBoxes({ search: { choices, setChoices, indexMode } }: { search: FolderSearch }) {
  const offered = CHOICES.filter(([name]) =>
    name === 'exactOnTop' ? choices.fuzzy : name !== 'operators' || !indexMode,
  );
  return (
    <div className="search-choices">
      {offered.map(([name, label, title]) => (
        <Checkbox
          key={name}
          label={label}
          title={title}
          checked={choices[name]}
          onChange={on => setChoices({ ...choices, [name]: on })}
        />
      ))}
    </div>
  );
}

interface PlaceButtonsProps extends PlacePicking {
  search: FolderSearch;
  portfolio: SearchPlace | null;
  recursive: boolean;
  onRecursive(recursive: boolean): void;
}

function PlaceButtons({ search: { choosePlace }, portfolio, recursive, onRecursive, ...pick }: PlaceButtonsProps) {
  return (
    <>
      <Row>
        {t('Où :')}
        <Button onClick={() => choosePlace(pick.pickFolder(recursive))}>{t('Dossier…')}</Button>
        <Checkbox label={t('avec ses sous-dossiers')} checked={recursive} onChange={onRecursive} />
      </Row>
      <Row>
        <Button onClick={() => choosePlace(pick.pickFiles())}>{t('Fichiers…')}</Button>
        <Button
          title={t('Tels qu’ils sont enregistrés sur le disque')}
          onClick={() => choosePlace(pick.openDocuments(), t('Aucun document ouvert n’est enregistré sur le disque.'))}
        >
          {t('Documents ouverts')}
        </Button>
        {portfolio && (
          <Button
            title={t('Tous les PDF du porte-documents ouvert')}
            onClick={() => choosePlace(Promise.resolve(portfolio))}
          >
            {t('Porte-documents')}
          </Button>
        )}
      </Row>
    </>
  );
}

/** Without files to read, the search is one in indexes. */
function ProgressLine({ done, total, found, current, onStop }: FolderSearchProgress & { onStop(): void }) {
  const counted = total
    ? t('{done} / {total} fichier(s) lu(s) — {found} occurrence(s)', { done, total, found })
    : t('Recherche dans les index…');
  return (
    <div className="folder-progress">
      <progress aria-label={t('Recherche')} {...(total > 0 && { max: total, value: done })} />
      <Button onClick={onStop}>{t('Arrêter')}</Button>
      <p role="status" className="hint">
        {current ? `${counted} — ${current}` : counted}
      </p>
    </div>
  );
}
