import { lazy } from 'react';
import { transformRect } from '../../../core/geometry/geometry';
import { displayTransform } from '../../../core/geometry/pageSize';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import type { LayerProps } from '../../layers';
import { sizeIn } from '../../pdf/opening/source';
import { documentState, sourceLookup } from '../../state/document/document';
import { enlargements, loupePrefs } from '../../state/viewer/loupe';
import { displayPages, viewPosition, viewScale } from '../../state/viewer/viewer';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { watch } from '../../window/slices';

const LoupeWindow = lazy(async () => ({ default: (await import('./LoupeWindow')).LoupeWindow }));
const PageWindow = lazy(async () => ({ default: (await import('./PageWindow')).PageWindow }));

export const loupeFeature: Feature = {
  tools: ['loupe'],
  commands: {
    pageWindow: app =>
      app.set(enlargements, {
        pageWindow: app.get(enlargements).pageWindow === null ? app.get(viewPosition).current : null,
      }),
  },
  dialogs: { loupe: LoupeHost, pageWindow: PageWindowHost },
  layers: { loupeFrame: LoupeFrame },
  start: app =>
    watch(
      app,
      documentState,
      ({ edition }) => edition,
      () => app.set(enlargements, { loupe: null, pageWindow: null }),
    ),
};

function LoupeFrame({ page, source, scale }: LayerProps) {
  const rect = useSlice(enlargements, ({ loupe }) => loupe?.pageId === page.id && loupe.rect);
  const { color } = useSlice(loupePrefs);
  const size = sizeIn(source, page);
  if (!rect || !size) return null;
  const box = boxOfRect(transformRect(displayTransform(size, page.rotation, scale), rect));
  return <div className="loupe-frame" style={{ ...box, borderColor: color }} />;
}

/** The page that is shown; nothing where the document has no such page. */
function useShownPage(index: number) {
  const page = useSlice(displayPages, pages => pages[index]);
  const source = useSlice(sourceLookup)(page?.sourceId ?? '');
  const size = page && sizeIn(source, page);
  return size && source && { index, page, source, size };
}

function LoupeHost() {
  const app = useAppWindow();
  const { loupe } = useSlice(enlargements);
  const shown = useShownPage(
    useSlice(displayPages, pages => (loupe ? pages.findIndex(({ id }) => id === loupe.pageId) : -1)),
  );
  const [scale, prefs] = [useSlice(viewScale), useSlice(loupePrefs)];
  if (!loupe || !shown) return null;
  return (
    <LoupeWindow
      {...shown}
      base={loupe.base}
      rect={loupe.rect}
      scale={scale}
      prefs={prefs}
      onPrefs={change => app.set(loupePrefs, change)}
      onFit={rect => app.set(enlargements, { loupe: { ...loupe, rect } })}
      onClose={() => app.set(enlargements, { loupe: null })}
    />
  );
}

function PageWindowHost() {
  const app = useAppWindow();
  const pageCount = useSlice(displayPages, pages => pages.length);
  const shown = useShownPage(
    Math.min(
      useSlice(enlargements, ({ pageWindow }) => pageWindow ?? -1),
      pageCount - 1,
    ),
  );
  const show = (pageWindow: number | null) => app.set(enlargements, { pageWindow });
  return shown && <PageWindow {...shown} pageCount={pageCount} onIndex={show} onClose={() => show(null)} />;
}
