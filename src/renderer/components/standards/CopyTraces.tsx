import { t } from '../../i18n';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import { useSlice } from '../../window/hooks';
import { TraceList } from '../kit/lists/TraceList';

/** In the report on a copy: which redacted words it still tells. */
export function CopyTraces() {
  const { traces, copy } = useSlice(redactionTraces);
  return (
    copy &&
    traces.length > 0 && (
      <section className="place-list">
        <h3 role="alert">{t('Mots caviardés encore lisibles')}</h3>
        <TraceList traces={traces} />
      </section>
    )
  );
}
