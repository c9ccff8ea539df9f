import './search.css';
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import {
  clearSearchHistory,
  loadSearchHistory,
  NO_CHOICES,
  type NO_SEARCH,
  rememberSearch,
  type SearchChoices,
  searchRequest,
  searchState,
} from '../../state/search';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/Button';
import { pressable } from '../kit/buttonBar';
import { Checkbox } from '../kit/fields';
import { PanelTitle } from '../kit/PanelTitle';
import { ResultList } from './ResultList';
import { clearSearch, followDocument, runSearch, stepResult, stopSearch } from './runSearch';

const CHOICES: readonly [keyof SearchChoices, label: string, title?: string][] = [
  ['caseSensitive', t('Respecter la casse')],
  ['wholeWord', t('Mot entier')],
  [
    'multiple',
    t('Plusieurs expressions (séparées par ;)'),
    t('Chercher plusieurs mots ou expressions en une fois : « Dupont ; Martin ; 12 rue des Lilas »'),
  ],
  [
    'fuzzy',
    t('Approximative (une lettre près)'),
    t(
      'Trouve aussi les mots à une lettre près (lettre manquante, en trop ou erronée), deux pour les mots longs : « Orbenal » trouve « Orbenval »',
    ),
  ],
  [
    'exactOnTop',
    t('Correspondances exactes en premier'),
    t('Les correspondances exactes en tête de la liste, puis les mots approchés (sinon : dans l’ordre des pages)'),
  ],
  [
    'operators',
    t('Opérateurs (& | - ^ ( ) 10..20)'),
    t(
      'ET : & (ou deux mots côte à côte) · OU : | · SAUF : - ou ~ · OU exclusif : ^ · parenthèses · « expression exacte » entre guillemets · plage de nombres : 1000..5000. Une page qui satisfait l’expression donne ses occurrences.',
    ),
  ],
  ['comments', t('Commentaires'), t('Cherche aussi dans le texte des commentaires (notes, sujets, réponses)')],
  [
    'inBookmarks',
    t('Signets'),
    t('Cherche aussi dans les titres des signets ; un clic sur le résultat mène à la destination du signet'),
  ],
];

function statusOf({ searched, results, active, running, done, total }: typeof NO_SEARCH) {
  const { length } = results;
  if (running) {
    const x = length ? t(' — {found} trouvé(s)', { found: length }) : '';
    return t('Recherche… {done}/{total} pages{x}', { done, total, x });
  }
  if (!searched) return t('Entrée : rechercher, puis résultat suivant. Maj+Entrée : précédent.');
  if (done < total) return t('Recherche arrêtée à la page {done} : {length} résultat(s).', { done, length });
  if (length === 0) return t('Aucun résultat.');
  return t('Résultat {x} sur {length}', { x: active ? results.indexOf(active) + 1 : 1, length });
}

export function SearchPanel() {
  const app = useAppWindow();
  const state = useSlice(searchState);
  const { request } = useSlice(searchRequest);
  const [query, setQuery] = useState('');
  const [choices, setChoices] = useState(NO_CHOICES);
  const [history, setHistory] = useState(loadSearchHistory);
  const field = useRef<HTMLInputElement>(null);
  const suggestions = useId();
  const { searched, results, running, done, total, incomplete } = state;

  function search(text: string, how = choices) {
    setHistory(rememberSearch(text));
    void runSearch(app, text, how);
  }
  const enter = (step: 1 | -1) =>
    searched?.query === query && (running || done === total) ? stepResult(app, step) : search(query);

  const answer = useEffectEvent((text?: string) => {
    field.current?.focus();
    field.current?.select();
    if (!text) return;
    setQuery(text);
    search(text);
  });
  useEffect(() => answer(request?.text), [request]);
  useEffect(
    () =>
      allOff(followDocument(app), () => {
        clearSearch(app);
        app.set(searchRequest, { request: null });
      }),
    [app],
  );

  function choose(name: keyof SearchChoices, on: boolean) {
    const changed = { ...choices, [name]: on };
    setChoices(changed);
    if (searched) search(searched.query, changed);
  }
  function forgetHistory() {
    clearSearchHistory();
    setHistory([]);
  }

  return (
    <div className="search-panel">
      <PanelTitle>{t('Rechercher')}</PanelTitle>
      <search>
        <div className="search-line">
          <input
            ref={field}
            type="search"
            list={suggestions}
            aria-label={t('Texte à rechercher')}
            placeholder={t('Rechercher dans le document')}
            value={query}
            onChange={({ target: { value } }) => {
              setQuery(value);
              if (!value) clearSearch(app);
            }}
            onKeyDown={press => {
              if (press.key !== 'Enter' || press.nativeEvent.isComposing) return;
              press.preventDefault();
              enter(press.shiftKey ? -1 : 1);
            }}
          />
          <IconButton icon="find" label={t('Rechercher (Entrée)')} onClick={() => enter(1)} />
          <datalist id={suggestions}>
            {query !== searched?.query && history.map(entry => <option key={entry} value={entry} />)}
          </datalist>
        </div>
        <div className="search-choices">
          {CHOICES.filter(([name]) => name !== 'exactOnTop' || choices.fuzzy).map(([name, label, title]) => (
            <Checkbox
              key={name}
              label={label}
              title={title}
              checked={choices[name]}
              onChange={on => choose(name, on)}
            />
          ))}
        </div>
        {incomplete && (
          <p className="trouble" role="alert">
            {t('Expression incomplète : vérifiez les parenthèses et les opérateurs (& | ^ -).')}
          </p>
        )}
        <p role="status" aria-busy={!!running} className="hint">
          {statusOf(state)}
        </p>
        <div className="search-line">
          {running && <Button onClick={() => stopSearch(app)}>{t('Arrêter')}</Button>}
          {!running && history.length > 0 && (
            <Button
              kind="plain"
              className="hint"
              title={t('Effacer la liste des derniers mots cherchés')}
              onClick={forgetHistory}
            >
              {t('Effacer l’historique')}
            </Button>
          )}
          <span className="spacer" />
          <IconButton
            icon="chevronUp"
            label={t('Résultat précédent (Maj+Entrée)')}
            {...pressable(results.length > 0, () => stepResult(app, -1))}
          />
          <IconButton
            icon="chevronDown"
            label={t('Résultat suivant (Entrée)')}
            {...pressable(results.length > 0, () => stepResult(app, 1))}
          />
        </div>
      </search>
      <ResultList />
    </div>
  );
}
