import './SaveNotice.css';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { type SaveNoticeState, savingUi } from '../../state/files/saving';
import { useSlice } from '../../window/hooks';

/** The region is there before its words, or screen readers would not say them. */
export function SaveNoticeHost() {
  const notice = useSlice(savingUi, ui => ui.notice);
  return <div aria-live="polite">{notice && <SaveNotice key={notice.id} {...notice} />}</div>;
}

const TITLES = { saving: t('Enregistrement…'), saved: t('Enregistré'), wait: t('Pas encore enregistré') };

/** Under the bars at the top of the window. */
function place(banner: HTMLElement | null) {
  const edges = Array.from(
    document.querySelectorAll('.ribbon, .doc-tabs, .follow-bar'),
    bar => bar.getBoundingClientRect().bottom,
  );
  banner?.style.setProperty('top', `${Math.max(40, ...edges.filter(edge => edge <= innerHeight / 2)) + 10}px`);
}

const SaveNotice = ({ kind, name }: SaveNoticeState) => (
  <div ref={place} className={`save-notice ${kind}`}>
    {kind === 'saving' && <span className="ring" />}
    {kind === 'saved' && <Icon name="check" />}
    <strong>{TITLES[kind]}</strong>
    <span>{kind === 'wait' ? t('une opération est en cours : enregistrez quand elle sera finie') : name}</span>
  </div>
);
