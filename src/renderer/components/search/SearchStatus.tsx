import { pageSpans } from '../../../core/document/pageSpans';
import { t } from '../../i18n';
import { type NO_SEARCH, searchState } from '../../state/search/search';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { pressable } from '../kit/controls/buttonBar';
import { Trouble } from '../kit/controls/fields';
import { stepResult, stopSearch } from './runSearch';

function statusOf({ searched, results, active, running, done, total, looked }: typeof NO_SEARCH) {
  const { length } = results;
  if (running) {
    const x = length ? t(' — {found} trouvé(s)', { found: length }) : '';
    if (looked !== null) return t('Contrôle du texte reconnu… {looked}/{total} pages{x}', { looked, total, x });
    return t('Recherche… {done}/{total} pages{x}', { done, total, x });
  }
  if (!searched) return t('Entrée : rechercher, puis résultat suivant. Maj+Entrée : précédent.');
  if (done < total)
    return t('Recherche arrêtée après {done} {done|page|pages} : {length} {length|résultat|résultats}.', {
      done,
      length,
    });
  if (length === 0) return t('Aucun résultat.');
  return t('Résultat {x} sur {length}', { x: active ? results.indexOf(active) + 1 : 1, length });
}

const unreadText = (unread: readonly number[]) =>
  t(
    'Tout n’est pas lisible page(s) {pages} : des mots peuvent échapper à la recherche. La reconnaissance du texte peut aider.',
    { pages: pageSpans(unread) },
  );

/** How far the search is, and the way from one result to the next. */
export function SearchStatus() {
  const app = useAppWindow();
  const state = useSlice(searchState);
  const { results, running, incomplete } = state;
  return (
    <>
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
    </>
  );
}

/** What the search could not read. It grows during the search: below all else of the panel, it moves no button away. */
export function UnreadPages({ forRedaction }: { forRedaction: boolean }) {
  const { searched, unread, badlyRead } = useSlice(searchState);
  if (!unread.length && !badlyRead.length) return null;
  return (
    <div className="search-unread">
      {unread.length > 0 &&
        (forRedaction || searched?.patterns ? (
          <Trouble>{unreadText(unread)}</Trouble>
        ) : (
          <p className="hint">{unreadText(unread)}</p>
        ))}
      {badlyRead.length > 0 && (
        <Trouble>
          {t(
            'Texte mal reconnu par endroits page(s) {pages} : des mots peuvent échapper à la recherche. Parcourez ces pages vous-même.',
            { pages: pageSpans(badlyRead) },
          )}
        </Trouble>
      )}
    </div>
  );
}
