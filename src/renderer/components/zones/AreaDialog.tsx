import { totalRotation } from '../../../core/geometry/pageSize';
import { visualSize } from '../../../core/geometry/viewGeometry';
import { RECOGNITION_KINDS } from '../../../core/ocr/recognitionZones';
import { AREA_ACTIONS, type AreaAction, type AreaActionId, type AreaActionInfo } from '../../areaActions';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import { sourceLookup } from '../../state/document/document';
import { deniedNotice, isDenied } from '../../state/document/protection';
import { formatMeasure } from '../../state/viewer/viewAids';
import { displayPages } from '../../state/viewer/viewer';
import type { PickedZone } from '../../state/viewer/zonePick';
import type { AppWindow } from '../../window/appWindow';
import { provided } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { useDialogWork, WorkFields } from '../kit/dialogs/useDialogWork';
import { refuse } from '../kit/pageLayers/tracedArea';
import { addRecognitionZone } from './areaActions';
import { areaDialog } from './askedArea';

/** Says what is done with recognition there. */
const ZONE_ACTIONS = RECOGNITION_KINDS.map(({ id, label, hint }) => ({
  label: t(label),
  title: t(hint),
  closes: true,
  run: (app: AppWindow, area: PickedZone) => addRecognitionZone(app, area, id),
}));

/** Asks what to do with an area of a page. */
export default function AreaDialog({ area }: { area: PickedZone }) {
  const app = useAppWindow();
  const pages = useSlice(displayPages);
  const index = pages.findIndex(({ id }) => id === area.pageId);
  const page = pages[index];
  const source = useSlice(sourceLookup);
  const size = page && sizeIn(source(page.sourceId), page);
  const { areaActions } = useSlice(provided);
  const work = useDialogWork(t('Zone de la page'), () => {});
  const close = () => app.set(areaDialog, { area: null });
  if (!size) return null;

  const seen = visualSize(area.rect, totalRotation(size, page.rotation));
  const button = ({ label, title, command, closes, run }: AreaActionInfo & { run: AreaAction }) => (
    <Button
      key={label}
      title={title}
      onClick={async () => {
        let next: unknown;
        const isDone = await work.start(async inner => {
          if (command && isDenied(app, command)) return refuse(app, deniedNotice(label));
          next = await run(inner, area);
          return next;
        });
        if (!isDone || !closes) return;
        close();
        if (typeof next === 'function') next();
      }}
    >
      {label}
    </Button>
  );
  const offered = (Object.keys(AREA_ACTIONS) as AreaActionId[]).flatMap(id => {
    const run = areaActions[id];
    return run ? { ...AREA_ACTIONS[id], run } : [];
  });
  return (
    <Dialog title={t('Zone de la page {page}', { page: index + 1 })} size="medium" onClose={close} work={work}>
      <p className="hint">{t('Zone de {size}.', { size: formatMeasure([seen.width, seen.height], 'pt') })}</p>
      <WorkFields work={work}>
        <div className="area-actions">{offered.map(button)}</div>
        <Section icon="image" title={t('Zone de reconnaissance')}>
          <p className="hint">
            {t(
              'Ce que la reconnaissance du texte (OCR) et la conversion vers Word ou Excel font de cette partie de la page.',
            )}
          </p>
          <div className="area-actions">{ZONE_ACTIONS.map(button)}</div>
        </Section>
      </WorkFields>
    </Dialog>
  );
}
