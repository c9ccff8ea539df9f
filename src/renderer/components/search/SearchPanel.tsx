import './search.css';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import {
  type Asked,
  clearSearchHistory,
  loadSearchHistory,
  NO_CHOICES,
  type NO_SEARCH,
  rememberSearch,
  type SearchChoices,
  searchOptions,
  searchRequest,
  searchState,
} from '../../state/search/search';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { pressable } from '../kit/controls/buttonBar';
import { Fold } from '../kit/controls/Fold';
import { Checkbox, Trouble } from '../kit/controls/fields';
import { LateProposals } from '../kit/controls/LateProposals';
import { PROPOSING } from '../kit/keys/focus';
import { PanelTitle } from '../kit/PanelTitle';
import { pageSpans } from '../kit/pages/pageSpans';
import { MarkBox } from './MarkBox';
import { PatternsBox, USUAL_PATTERNS } from './PatternsBox';
import { ResultList } from './ResultList';
import { clearSearch, followDocument, readAhead, runSearch, stepResult, stopSearch } from './runSearch';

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
  const { request, forRedaction, typed } = useSlice(searchRequest);
  const { shown: showsOptions } = useSlice(searchOptions);
  const [choices, setChoices] = useState(NO_CHOICES);
  const [showPatterns, setShowPatterns] = useState(false);
  const [patternsOpen, setPatternsOpen] = useState(true);
  const [patterns, setPatterns] = useState(USUAL_PATTERNS);
  const [history, setHistory] = useState(loadSearchHistory);
  const field = useRef<HTMLInputElement>(null);
  const { searched, results, running, done, total, incomplete, unread } = state;
  /** For a redaction nothing that tells the same may be left out, unless the user says so. */
  const everywhere = { ...choices, comments: true, inBookmarks: true };
  const offered = CHOICES.filter(([name]) => name !== 'exactOnTop' || choices.fuzzy);

  function ask(asked: Pick<Asked, 'query' | 'patterns'>, how = choices) {
    // The results need the room.
    setPatternsOpen(false);
    void runSearch(app, { ...asked, choices: how, forRedaction });
  }
  function search(query: string, how?: SearchChoices) {
    // What is to be redacted, or was, must not stay in a list.
    if (!forRedaction) setHistory(rememberSearch(query));
    ask({ query }, how);
  }
  function write(typed: string) {
    app.set(searchRequest, { typed });
    if (!typed) clearSearch(app);
  }
  const enter = (step: 1 | -1) =>
    searched?.query === typed && (running || done === total) ? stepResult(app, step) : search(typed);

  const answer = useEffectEvent((text?: string) => {
    field.current?.focus();
    field.current?.select();
    if (!text) return;
    app.set(searchRequest, { typed: text });
    search(text, forRedaction ? everywhere : choices);
  });
  useEffect(() => answer(request?.text), [request]);
  const followMode = useEffectEvent((isForRedaction: boolean) => {
    if (!isForRedaction) return;
    setChoices(everywhere);
    setPatternsOpen(!searched && !request?.text);
    if (searched) void runSearch(app, { ...searched, choices: everywhere, forRedaction }, true);
  });
  useEffect(() => followMode(forRedaction), [forRedaction]);
  useEffect(
    () =>
      allOff(readAhead(app), followDocument(app), () => {
        clearSearch(app);
        app.set(searchRequest, { request: null, forRedaction: false, typed: '' });
      }),
    [app],
  );

  function choose(name: keyof SearchChoices, on: boolean) {
    const changed = { ...choices, [name]: on };
    setChoices(changed);
    if (searched && !searched.patterns) search(searched.query, changed);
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
            {...PROPOSING}
            ref={field}
            type="search"
            aria-label={t('Texte à rechercher')}
            placeholder={t('Rechercher dans le document')}
            value={typed}
            onChange={({ target }) => write(target.value)}
            onKeyDown={press => {
              if (press.key !== 'Enter' || press.nativeEvent.isComposing) return;
              press.preventDefault();
              enter(press.shiftKey ? -1 : 1);
            }}
          />
          <IconButton icon="find" label={t('Rechercher (Entrée)')} onClick={() => enter(1)} />
          {/* Later they would lie over the choices below. */}
          <LateProposals field={field} text={typed} write={write} entries={history} byClick={!typed} />
        </div>
        <Fold
          title={t('Options')}
          set={offered.flatMap(([name, label]) => (choices[name] ? label : []))}
          open={showsOptions}
          onOpen={shown => app.set(searchOptions, { shown })}
        >
          <div className="search-choices">
            {offered.map(([name, label, title]) => (
              <Checkbox
                key={name}
                label={label}
                title={title}
                checked={choices[name]}
                onChange={on => choose(name, on)}
              />
            ))}
            {!forRedaction && (
              <Checkbox
                label={t('Modèles (téléphone, e-mail, IBAN…)')}
                title={t('Téléphones, e-mails, IBAN, numéros de sécurité sociale, cartes bancaires… et vos masques')}
                checked={showPatterns}
                onChange={on => {
                  setShowPatterns(on);
                  setPatternsOpen(on);
                }}
              />
            )}
            {history.length > 0 && (
              <Button
                kind="plain"
                className="hint"
                title={t('Effacer la liste des derniers mots cherchés')}
                onClick={forgetHistory}
              >
                {t('Effacer l’historique')}
              </Button>
            )}
          </div>
        </Fold>
        {incomplete && (
          <p className="trouble" role="alert">
            {t('Expression incomplète : vérifiez les parenthèses et les opérateurs (& | ^ -).')}
          </p>
        )}
        <div className="search-line">
          <p role="status" aria-busy={!!running} className="hint">
            {statusOf(state)}
          </p>
          {running && <Button onClick={() => stopSearch(app)}>{t('Arrêter')}</Button>}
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
        {unread.length > 0 && (forRedaction || searched?.patterns) && (
          <Trouble>
            {t('{count} page(s) sans texte lisible, où rien ne peut être trouvé : {pages}.', {
              count: unread.length,
              pages: pageSpans(unread),
            })}
          </Trouble>
        )}
        {(forRedaction || showPatterns) && (
          <PatternsBox
            forRedaction={forRedaction}
            busy={!!running}
            choice={patterns}
            onChange={setPatterns}
            open={patternsOpen}
            onOpen={setPatternsOpen}
            onSearch={asked => ask({ query: '', patterns: asked })}
          />
        )}
        <MarkBox forRedaction={forRedaction} />
      </search>
      <ResultList />
    </div>
  );
}
