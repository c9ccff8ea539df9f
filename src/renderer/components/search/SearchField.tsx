import { t } from '../../i18n';
import { IconButton } from '../kit/controls/Button';
import { LateProposals } from '../kit/controls/LateProposals';
import { PROPOSING } from '../kit/keys/focus';
import { focusViewer } from '../kit/keys/viewerKeys';
import type { SearchPanelState } from './useSearchPanel';

/** The text that is looked for, with those of former searches. */
export function SearchField({ panel: { field, typed, history, write, enter } }: { panel: SearchPanelState }) {
  return (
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
          const { key, shiftKey, nativeEvent } = press;
          if ((key !== 'Enter' && key !== 'Escape') || nativeEvent.isComposing) return;
          // The browser would empty the field, and the results would be lost.
          press.preventDefault();
          if (key === 'Enter') enter(shiftKey ? -1 : 1);
          else focusViewer();
        }}
      />
      <IconButton icon="find" label={t('Rechercher (Entrée)')} onClick={() => enter(1)} />
      {/* Later they would lie over the choices below. */}
      <LateProposals field={field} text={typed} write={write} entries={history} byClick={!typed} />
    </div>
  );
}
