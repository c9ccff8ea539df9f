import '../kit/lists/placeList.css';
import './TracesWindow.css';
import type { Trace, TraceKind } from '../../../core/redaction/traces/trace';
import { groupBy } from '../../../shared/groupBy';
import { t } from '../../i18n';
import { closeTraces } from '../../state/redaction/redactionTraces';
import { useAppWindow } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { Fold } from '../kit/controls/Fold';
import { useFloatingWindow } from '../kit/dialogs/useFloatingWindow';
import { pageSpans } from '../kit/pages/pageSpans';
import { canGoTo, goToTrace } from './goToTrace';

const PLACES: Readonly<Record<TraceKind, string>> = {
  fileName: t('Nom du fichier'),
  title: t('Titre'),
  subject: t('Sujet'),
  author: t('Auteur'),
  keywords: t('Mots-clés'),
  property: t('Propriétés'),
  metadata: t('Métadonnées'),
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
  other: t('Autres données du fichier'),
};

/** The window stays open while the user goes from one place to the next. */
export default function TracesWindow({ traces }: { traces: readonly Trace[] }) {
  const app = useAppWindow();
  const close = () => closeTraces(app);
  const { frame, grip } = useFloatingWindow(close, true);
  const [meant, others] = [true, false].map(isMeant => traces.filter(trace => trace.isMeant === isMeant)) as [
    Trace[],
    Trace[],
  ];
  const title = t('Mots caviardés encore lisibles');
  return (
    <div {...frame} className="floating-window traces-window" role="dialog" aria-label={title}>
      <div {...grip} className="floating-title">
        <strong className="spacer">{title}</strong>
        <IconButton icon="dismiss" label={t('Fermer')} onClick={close} />
      </div>
      <div className="place-list traces">
        <p className="hint">
          {t(
            'Le caviardage les a retirés de leurs zones, mais pas d’ici. Cliquez sur un endroit pour y aller ; la liste est revue à chaque enregistrement.',
          )}
        </p>
        <Words traces={meant} />
        {others.length > 0 && (
          <Fold title={t('Mots de longs passages ({count})', { count: new Set(others.map(({ word }) => word)).size })}>
            <Words traces={others} />
          </Fold>
        )}
      </div>
      <div className="traces-footer">
        <Button onClick={() => app.command('sanitize')}>{t('Nettoyer le document…')}</Button>
      </div>
    </div>
  );
}

function Words({ traces }: { traces: readonly Trace[] }) {
  const app = useAppWindow();
  return [...groupBy(traces, ({ word }) => word)].map(([word, places]) => (
    <section key={word}>
      <h4>{word}</h4>
      {places.map(trace => (
        <TraceRow
          key={`${trace.kind} ${trace.text}`}
          {...trace}
          onGo={canGoTo(trace) ? () => goToTrace(app, trace) : undefined}
        />
      ))}
    </section>
  ));
}

function TraceRow({ kind, text, pages, onGo }: Trace & { onGo: (() => unknown) | undefined }) {
  const place = (
    <>
      <span className="hint">{kind === 'page' && pages.length === 1 ? t('Page') : PLACES[kind]}</span>{' '}
      {text ?? pageSpans(pages.map(page => page + 1))}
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
