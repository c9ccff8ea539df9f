import { t } from '../../i18n';
import { type SearchChoices, searchOptions } from '../../state/search/search';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Fold } from '../kit/controls/Fold';
import { Checkbox } from '../kit/controls/fields';
import type { SearchPanelState } from './useSearchPanel';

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

/** How and where the text is looked for. */
export function SearchOptions({ panel }: { panel: SearchPanelState }) {
  const app = useAppWindow();
  const { shown } = useSlice(searchOptions);
  const { choices, choose, forRedaction, showsPatterns, showPatterns, history, forgetHistory } = panel;
  const offered = CHOICES.filter(([name]) => name !== 'exactOnTop' || choices.fuzzy);
  return (
    <Fold
      title={t('Options')}
      set={offered.flatMap(([name, label]) => (choices[name] ? label : []))}
      open={shown}
      onOpen={shown => app.set(searchOptions, { shown })}
    >
      <div className="search-choices">
        {offered.map(([name, label, title]) => (
          <Checkbox key={name} label={label} title={title} checked={choices[name]} onChange={on => choose(name, on)} />
        ))}
        {!forRedaction && (
          <Checkbox
            label={t('Modèles (téléphone, e-mail, IBAN…)')}
            title={t('Téléphones, e-mails, IBAN, numéros de sécurité sociale, cartes bancaires… et vos masques')}
            checked={showsPatterns}
            onChange={showPatterns}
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
  );
}
