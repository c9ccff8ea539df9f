import './FolderSearchDialog.css';
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { filledCriteria } from '../../../../core/search/criteria';
import type { FileHit, FolderSearchResult, PropertyCriterion } from '../../../../core/search/fileHits';
import { exactFirst } from '../../../../core/search/findInPage';
import type { FolderQuery } from '../../../../core/search/searchContent';
import { parseExpression, positiveLeaves } from '../../../../core/search/searchExpression';
import { splitTerms } from '../../../../core/search/splitTerms';
import type { IndexQuery } from '../../../../core/search/textIndex/indexQuery';
import { t } from '../../../i18n';
import type { FolderSearchProgress } from '../../../pdf/fileSearch/searchFiles';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { ChosenIndexes, SearchPlace } from '../../../state/search/folderSearch';
import { clearSearchHistory, loadSearchHistory, rememberSearch } from '../../../state/search/search';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row, Trouble } from '../../kit/controls/fields';
import { Proposals } from '../../kit/controls/Proposals';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { PROPOSING } from '../../kit/keys/focus';
import { HitList, type HitOrder } from './HitList';
import { IndexChoices, useIndexUpdate } from './IndexChoices';
import { PropertyCriteriaEditor } from './PropertyCriteriaEditor';

const NO_CHOICES = {
  caseSensitive: false,
  wholeWord: false,
  fuzzy: false,
  exactOnTop: false,
  stem: false,
  operators: false,
  bookmarks: true,
  comments: true,
};
type Choices = typeof NO_CHOICES;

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

export interface FolderSearchActions {
  onClose(): void;
  /** Null when the user cancels. */
  pickFolder(recursive: boolean): Promise<SearchPlace | null>;
  pickFiles(): Promise<SearchPlace | null>;
  openDocuments(): Promise<SearchPlace>;
  search(
    files: SearchPlace['files'],
    query: FolderQuery,
    onProgress: (progress: FolderSearchProgress, soFar: FolderSearchResult | null) => void,
    signal: AbortSignal,
  ): Promise<FolderSearchResult>;
  onOpenHit(hit: FileHit): void;
  onExport(hits: readonly FileHit[], format: 'csv' | 'pdf', query: string): void;
}

interface FolderSearchDialogProps extends FolderSearchActions {
  /** While it is not, it shows nothing, and keeps all. */
  isOpen: boolean;
  /** The PDF files of the portfolio that is open. */
  portfolio: SearchPlace | null;
  preset: SearchPlace | null;
  /** Others than before take the place of what stands in the field. */
  words: string;
  indexes: ChosenIndexes | null;
}

export function FolderSearchDialog({ isOpen, indexes, ...props }: FolderSearchDialogProps) {
  const [place, setPlace] = useState<SearchPlace | null>(null);
  const [recursive, setRecursive] = useState(true);
  const [query, setQuery] = useState('');
  const [choices, setChoices] = useState(NO_CHOICES);
  const [criteria, setCriteria] = useState<readonly PropertyCriterion[]>([]);
  const [order, setOrder] = useState<HitOrder>('files');
  const [history, setHistory] = useState(loadSearchHistory);
  const [indexMode, setIndexMode] = useState<IndexQuery['mode'] | null>(null);
  const [progress, setProgress] = useState<FolderSearchProgress | null>(null);
  const [result, setResult] = useState<FolderSearchResult | null>(null);
  const [error, setError] = useState('');
  const running = useRef<AbortController | null>(null);
  const field = useRef<HTMLInputElement>(null);
  const usesIndexes = indexes !== null && indexMode !== null;

  const takePreset = useEffectEvent((preset: SearchPlace) => {
    running.current?.abort();
    setPlace(preset);
    setIndexMode(null);
    setResult(null);
    setError('');
  });
  useEffect(() => {
    if (props.preset) takePreset(props.preset);
  }, [props.preset]);
  useEffect(() => {
    if (props.words) setQuery(props.words);
  }, [props.words]);
  useEffect(() => () => running.current?.abort(), []);

  async function choose(picked: Promise<SearchPlace | null>, none = t('Aucun PDF à cet endroit.')) {
    setError('');
    try {
      const chosen = await picked;
      if (chosen?.files.length) setPlace(chosen);
      else if (chosen) setError(none);
    } catch (error) {
      setError(describeLoadError(error));
    }
  }

  async function search() {
    const isBoolean = usesIndexes ? indexMode === 'boolean' : choices.operators;
    const expression = isBoolean && query.trim() ? parseExpression(query) : undefined;
    if (isBoolean && query.trim() && !expression)
      return setError(t('Expression incomplète : vérifiez les parenthèses et les opérateurs (& | ^ -).'));
    const leaves = expression ? positiveLeaves(expression) : [];
    const terms = expression ? leaves.flatMap(leaf => (leaf.kind === 'term' ? leaf.text : [])) : splitTerms(query);
    const asked = filledCriteria(criteria);
    if (!usesIndexes && !place) return setError(t('Choisissez d’abord où chercher.'));
    if (!terms.length && !leaves.length && !asked.length)
      return setError(t('Saisissez un mot, ou un critère sur les propriétés.'));

    setError('');
    setHistory(rememberSearch(query));
    running.current?.abort();
    const current = new AbortController();
    running.current = current;
    setResult(null);
    setProgress({ done: 0, total: usesIndexes ? 0 : (place?.files.length ?? 0), found: 0, current: '' });
    const { caseSensitive, wholeWord, fuzzy, stem, bookmarks, comments } = choices;
    const options = { caseSensitive, wholeWord, fuzzy, ...(stem && { stem }) };
    const isLatest = () => running.current === current;
    function show(progress: FolderSearchProgress, soFar: FolderSearchResult | null) {
      if (!isLatest()) return;
      setProgress(progress);
      if (soFar) setResult(soFar);
    }
    try {
      const found = usesIndexes
        ? await indexes.search(
            { mode: indexMode, text: query, options, bookmarks, comments, criteria: asked },
            current.signal,
          )
        : await props.search(
            place?.files ?? [],
            { terms, expression, options, bookmarks, comments, criteria: asked },
            show,
            current.signal,
          );
      if (isLatest()) setResult(found);
    } catch (error) {
      if (isLatest()) setError(describeLoadError(error));
    } finally {
      if (isLatest()) setProgress(null);
    }
  }

  const putsExactFirst = choices.fuzzy && choices.exactOnTop;
  const shown = useMemo(
    () => result && (putsExactFirst ? { ...result, hits: exactFirst(result.hits) } : result),
    [result, putsExactFirst],
  );
  const indexUpdate = useIndexUpdate(indexes, setError);
  if (!isOpen) return null;
  const forget = () => {
    clearSearchHistory();
    setHistory([]);
  };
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
      answer={{ label: t('Rechercher'), give: search, disabled: !!progress }}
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
          onChange={({ target }) => setQuery(target.value)}
        />
        {/* Later they would lie over the choices below. */}
        <Proposals field={field} text={query} write={setQuery} entries={history} byClick={!query} />
        <div className="search-choices">
          {CHOICES.filter(([name]) =>
            name === 'exactOnTop' ? choices.fuzzy : name !== 'operators' || !usesIndexes,
          ).map(([name, label, title]) => (
            <Checkbox
              key={name}
              label={label}
              title={title}
              checked={choices[name]}
              onChange={on => setChoices({ ...choices, [name]: on })}
            />
          ))}
        </div>
        <Row>
          {t('Où :')}
          <Button onClick={() => choose(props.pickFolder(recursive))}>{t('Dossier…')}</Button>
          <Checkbox label={t('avec ses sous-dossiers')} checked={recursive} onChange={setRecursive} />
        </Row>
        <Row>
          <Button onClick={() => choose(props.pickFiles())}>{t('Fichiers…')}</Button>
          <Button
            title={t('Tels qu’ils sont enregistrés sur le disque')}
            onClick={() => choose(props.openDocuments(), t('Aucun document ouvert n’est enregistré sur le disque.'))}
          >
            {t('Documents ouverts')}
          </Button>
          {props.portfolio && (
            <Button
              title={t('Tous les PDF du porte-documents ouvert')}
              onClick={() => choose(Promise.resolve(props.portfolio))}
            >
              {t('Porte-documents')}
            </Button>
          )}
        </Row>
        {indexes && <IndexChoices indexes={indexes} mode={indexMode} onMode={setIndexMode} update={indexUpdate} />}
        {!usesIndexes && (
          <p className="hint">
            {place
              ? t('{where} — {length} PDF', { where: place.where, length: place.files.length })
              : t('Aucun emplacement choisi.')}
          </p>
        )}
        <Section icon="file" title={t('Propriétés du document')}>
          <PropertyCriteriaEditor criteria={criteria} onChange={setCriteria} />
        </Section>
        <Button
          kind="plain"
          className="hint"
          title={t('Effacer la liste des derniers mots cherchés')}
          disabled={history.length === 0}
          onClick={forget}
        >
          {t('Effacer l’historique')}
        </Button>
      </search>
      <div className="folder-hits">
        {result?.ignored && result.ignored.length > 0 && (
          <p className="hint">{t('Mots ignorés par l’index : {words}', { words: result.ignored.join(', ') })}</p>
        )}
        {progress && <ProgressLine {...progress} onStop={() => running.current?.abort()} />}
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
