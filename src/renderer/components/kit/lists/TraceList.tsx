import './placeList.css';
import { pageSpans } from '../../../../core/document/pageSpans';
import type { Trace, TraceKind } from '../../../../core/redaction/traces/trace';
import { groupBy } from '../../../../shared/groupBy';
import { t } from '../../../i18n';
import { Button } from '../controls/Button';
import { Fold } from '../controls/Fold';

const PLACES: Readonly<Record<TraceKind, string>> = {
  fileName: t('Nom du fichier'),
  title: t('Titre'),
  subject: t('Sujet'),
  author: t('Auteur'),
  keywords: t('Mots-clés'),
  property: t('Propriétés'),
  metadata: t('Métadonnées'),
  photo: t('Données des photos'),
  bookmark: t('Signets'),
  page: t('Pages'),
  comment: t('Commentaires'),
  field: t('Champs de formulaire'),
  link: t('Liens'),
  attachment: t('Pièces jointes'),
  destination: t('Destinations nommées'),
  pageLabel: t('Numérotation des pages'),
  layer: t('Calques'),
  tag: t('Textes de remplacement'),
  script: t('Scripts'),
  text: t('Texte'),
  other: t('Autres données du fichier'),
};

/** Of the files that tell the same, so many are named. */
const MOST_NAMED = 3;

interface TraceListProps {
  traces: readonly Trace[];
  /** What leads to a place, if it can be shown. */
  goTo?(trace: Trace): (() => unknown) | undefined;
}

/** Redacted words, each with the places that still tell it. What went with long passages is folded away. */
export function TraceList({ traces, goTo }: TraceListProps) {
  const [meant, others] = [true, false].map(isMeant => traces.filter(trace => trace.isMeant === isMeant)) as [
    Trace[],
    Trace[],
  ];
  return (
    <>
      <Words traces={meant} goTo={goTo} />
      {others.length > 0 && (
        <Fold title={t('Mots de longs passages ({count})', { count: new Set(others.map(({ word }) => word)).size })}>
          <Words traces={others} goTo={goTo} />
        </Fold>
      )}
    </>
  );
}

function Words({ traces, goTo }: { traces: readonly Trace[]; goTo: TraceListProps['goTo'] }) {
  return [...groupBy(traces, ({ word }) => word)].map(([word, places]) => (
    <section key={word}>
      <h4>{word}</h4>
      {places.map(trace => (
        <TraceRow key={`${trace.kind} ${trace.text}`} {...trace} onGo={goTo?.(trace)} />
      ))}
    </section>
  ));
}

function TraceRow({ kind, text, pages, files = [], onGo }: Trace & { onGo: (() => unknown) | undefined }) {
  const named = files.slice(0, MOST_NAMED).join(', ');
  const inFiles =
    files.length > MOST_NAMED ? t('{named} et {count} autres', { named, count: files.length - MOST_NAMED }) : named;
  const place = (
    <>
      <span className="hint">{kind === 'page' && pages.length === 1 ? t('Page') : PLACES[kind]}</span>{' '}
      {[text ?? pageSpans(pages.map(page => page + 1)), inFiles].filter(Boolean).join(' — ')}
    </>
  );
  return onGo ? (
    <Button kind="plain" onClick={onGo}>
      {place}
    </Button>
  ) : (
    <p>{place}</p>
  );
}
