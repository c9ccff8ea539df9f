import { useEffect, useState } from 'react';
import type { PageRef } from '../../../core/document/pageRef';
import type { FilePageActions } from '../../../core/forms/actions/pageActions';
import { convertLength } from '../../../core/geometry/lengths';
import { totalRotation } from '../../../core/geometry/pageSize';
import { setPageActions } from '../../../core/opening/pageEdits';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { sizeIn, sizeInPoints } from '../../pdf/opening/source';
import { filePageActions } from '../../pdf/reading/fileActions';
import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { usePageNumbering } from '../../state/document/sourceLists';
import { formFieldNames } from '../../state/forms/forms';
import { setNotice, setStatus } from '../../state/frame/status';
import { pagesUi } from '../../state/pages/pages';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { pageNumberOf } from '../actions/followTarget';
import { PagePropertiesDialog } from './PagePropertiesDialog';

const inMm = (points: number) => Math.round(convertLength(points, 'pt', 'mm'));

export function PagePropertiesHost() {
  const pageId = useSlice(pagesUi, ui => ui.properties);
  const page = useSlice(documentState, ({ pages }) => pages.find(({ id }) => id === pageId));
  return page && <OpenDialog key={page.id} page={page} />;
}

async function readPage(app: AppWindow, { sourceId, pageIndex }: PageRef) {
  const source = app.doc.source(sourceId);
  const stored = source && (await filePageActions(source, pageIndex, index => pageNumberOf(app, sourceId, index)));
  return { stored: stored ?? {}, fieldNames: await formFieldNames(app) };
}

function OpenDialog({ page }: { page: PageRef }) {
  const app = useAppWindow();
  const { pages, following } = useSlice(documentState);
  const { modificationDenied } = useSlice(authorRights);
  const { texts } = usePageNumbering();
  const [read, setRead] = useState<{ stored: FilePageActions; fieldNames: readonly string[] }>();
  const [opened] = useState(page);
  const close = () => app.set(pagesUi, { properties: null });
  useEffect(() => {
    readPage(app, opened).then(setRead, error => {
      setNotice(app, t('Propriétés de la page illisibles : {x}', { x: describeLoadError(error) }));
      app.set(pagesUi, { properties: null });
    });
  }, [app, opened]);

  const source = app.doc.source(page.sourceId);
  const [size, shown] = [sizeIn(source, page), sizeInPoints(source, page)];
  if (!size || !shown || !read) return null;
  const index = pages.indexOf(page);
  return (
    <PagePropertiesDialog
      {...read}
      number={index + 1}
      label={texts?.[index]}
      sizeMm={[inMm(shown.width), inMm(shown.height)]}
      rotation={totalRotation(size, page.rotation)}
      actions={page.pageActions ?? {}}
      pages={pages}
      canChange={!following && !modificationDenied}
      onApply={changed => {
        if (!Object.keys(changed).length) return;
        app.doc.update(list => setPageActions(list, page.id, { ...page.pageActions, ...changed }));
        setStatus(app, t('Propriétés de la page appliquées : les actions seront écrites à l’enregistrement.'));
      }}
      onClose={close}
    />
  );
}
