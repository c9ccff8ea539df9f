import './Frame.css';
import { type CSSProperties, type ReactNode, Suspense, useEffect, useRef } from 'react';
import { t } from '../../i18n';
import { docBars, mainArea, reading } from '../../state/frame/frame';
import { provided } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { Button } from '../kit/controls/Button';
import { focusedElement } from '../kit/keys/focus';
import { focusViewer } from '../kit/keys/viewerKeys';

/** The root of the window. Its classes say which bars are hidden. */
export function Frame({ children }: { children: ReactNode }) {
  const app = useAppWindow();
  const { readingMode, presentation } = useSlice(reading);
  const { hidden } = useSlice(docBars);
  return (
    <div
      className={classes(
        'app',
        readingMode && 'reading',
        !!presentation && 'presentation',
        hidden?.menubar && 'doc-no-menubar',
        hidden?.toolbar && 'doc-no-toolbar',
        hidden?.windowUi && 'doc-no-windowui',
      )}
      style={{ '--presentation-bg': presentation?.prefs.background } as CSSProperties}
    >
      {children}
      {hidden && !readingMode && (
        <Button
          className="doc-bars-restore"
          title={t('Ce document masque des barres à son ouverture : les rétablir (F9)')}
          onClick={() => app.set(docBars, { hidden: null })}
        >
          {t('Afficher les barres (F9)')}
        </Button>
      )}
    </div>
  );
}

/** The advanced editor and the File view cover its children, which stay as they are: the view is found where it was. */
export function MainArea({ children }: { children: ReactNode }) {
  const area = useSlice(mainArea);
  const Screen = useSlice(provided, ({ screens }) => area !== 'document' && screens[area]);
  const isCovered = !!Screen;
  const wasCovered = useRef(false);
  useEffect(() => {
    if (wasCovered.current && !focusedElement()) focusViewer();
    wasCovered.current = isCovered;
  }, [isCovered]);

  return (
    <div className="main-area">
      <div inert={isCovered}>{children}</div>
      {Screen && (
        <main className="screen">
          <Suspense
            fallback={
              <p className="screen-coming" role="status">
                {t('Traitement en cours…')}
              </p>
            }
          >
            <Screen />
          </Suspense>
        </main>
      )}
    </div>
  );
}
