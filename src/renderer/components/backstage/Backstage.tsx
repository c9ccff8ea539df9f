/*
 * Draws the File view: a column of entries beside the page named in the backstage slice. Page
 * entries write that slice, so the page shown and the marked button change together; command
 * entries clear it and then run. The home page is the document summary followed by the home
 * screen, while options and about come from chunks of their own.
 */
import './Backstage.css';
import { lazy, Suspense, useEffect, useRef } from 'react';
import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import type { IconName } from '../../icons/Icon';
import { hasDoc } from '../../state/document/document';
import { type BackstagePage, backstage } from '../../state/frame/frame';
import { useAppWindow, useCommand, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { buttonBar, pressable } from '../kit/controls/buttonBar';
import { DocumentSummary } from './DocumentSummary';
import { Home } from './Home';

/**
 * Loaded when first shown. The Suspense around it has no fallback, so the page area is blank until
 * then, while the column stays usable.
 */
const About = lazy(() => import('../about/About'));
const OptionsPage = lazy(() => import('../options/OptionsPage'));

/** The File view. It does nothing itself: each entry closes it and runs a command. */
export function Backstage() {
  const app = useAppWindow();
  const page = useSlice(backstage, ({ shown }) => shown?.page);
  const back = useSlice(hasDoc) ? t('Retour au document (Échap)') : t('Retour (Échap)');
  const nav = useRef<HTMLElement>(null);
  // Runs once, after mounting: the keyboard starts on the entry of the page that was asked for,
  // such as Options. Later page changes do not move the focus.
  useEffect(() => nav.current?.querySelector<HTMLElement>('[aria-current=page]')?.focus(), []);

  const pageButton = (id: BackstagePage, icon: IconName, label: string) => (
    <Button
      kind="plain"
      icon={icon}
      aria-current={id === page ? 'page' : undefined}
      onClick={() => app.set(backstage, { shown: { page: id } })}
    >
      {label}
    </Button>
  );
  return (
    <div className="backstage">
      <nav ref={nav} className="backstage-nav" aria-label={t('Fichier')} onKeyDown={buttonBar('vertical').onKeyDown}>
        <IconButton icon="arrowLeft" label={back} onClick={() => app.set(backstage, { shown: null })} />
        {pageButton('home', 'home', t('Accueil'))}
        <Entry id="new" />
        <Entry id="open" />
        <hr />
        <Entry id="save" />
        <Entry id="saveAs" />
        <Entry id="saveFlattened" />
        <Entry id="revertSaved" icon="undo" />
        <Entry id="print" />
        <Entry id="sendMail" />
        <Entry id="sendFax" icon="print" />
        {app.platform.recovery && <Entry id="recover" />}
        <Entry id="close" />
        <span className="spacer" />
        {pageButton('options', 'settings', t('Options'))}
        {pageButton('about', 'info', t('À propos'))}
        <Button kind="plain" icon="quit" onClick={() => app.platform.quit()}>
          {t('Quitter')}
        </Button>
      </nav>
      <div className="backstage-page" key={page}>
        {page === 'home' && <DocumentSummary />}
        {page === 'home' && <Home />}
        <Suspense>
          {page === 'options' && <OptionsPage />}
          {page === 'about' && <About platform={app.platform} />}
        </Suspense>
      </div>
    </div>
  );
}

/**
 * The icon defaults to the command's id, so a command whose id names no fitting icon passes one,
 * as sendFax does with print.
 */
function Entry({ id, icon }: { id: CommandId; icon?: IconName }) {
  const app = useAppWindow();
  const { label, title, enabled, run } = useCommand(id);
  function closeAndRun() {
    // Cleared before the run, so that the command already finds the File view closed.
    app.set(backstage, { shown: null });
    run();
  }
  return (
    <Button kind="plain" icon={icon ?? id} title={title} {...pressable(enabled, closeAndRun)}>
      {label}
    </Button>
  );
}
