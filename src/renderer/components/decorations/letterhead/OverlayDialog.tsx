/*
 * Lets the user pick a template file, one of its pages and the way it is laid, then hands back one
 * overlay. The state is split in three: `template` holds the file and its page, `settings` the
 * rest, and `chosen` the page choice as entered; the first two are joined for the preview and on
 * applying. Picking a file and applying both run through `attempt`, which blocks the other
 * meanwhile and shows what it throws. The caller learns of nothing before `onApply`, so closing
 * drops the edits.
 */
import './letterhead.css';
import { useEffect, useRef, useState } from 'react';
import type { Overlay } from '../../../../core/decorations/overlays';
import { ALL_PAGES } from '../../../../core/decorations/pageRange';
import { modelPageFor } from '../../../../core/decorations/placeOverlay';
import { choiceOf, rangeRefusal } from '../../../../core/decorations/rangeChoice';
import { isFromImage, newLayer, settleOverlay } from '../../../../core/decorations/settleOverlay';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import type { PaperlessPage } from '../../../pdf/drawing/drawOnNothing';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { pickImageFile } from '../../../pdf/pictures/imageFiles';
import { useAppWindow } from '../../../window/hooks';
import { takesSaved } from '../../files/incoming/takesSaved';
import { Button } from '../../kit/controls/Button';
import { Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { whenFound } from '../../kit/whenFound';
import { PagePreview, type PreviewPages } from '../PagePreview';
import { OverlayFields, type OverlaySettings } from './OverlayFields';
import { OverlayPreview } from './OverlayPreview';
import { firstDamaged, readTemplate, type Template } from './readTemplate';
import { TemplatePages } from './TemplatePages';
import { useTemplateImage } from './useTemplateImage';

interface OverlayDialogProps {
  /** Null for a new one. */
  value: Overlay | null;
  /** Null when it is to be removed. */
  onApply(overlay: Overlay | null): void;
  /**
   * Also called right after `onApply`, so the caller need not close the dialog there.
   */
  onClose(): void;
  /** A page is imported as a layer. One that has a layer already always is. */
  layerMode?: boolean;
  /** Of the layers that the document has. */
  layerNames?: readonly string[];
  /** Of the document; `current` is shown first, from 1. */
  pages?: Pick<PreviewPages, 'count' | 'current'>;
  /** Draws one of them for the preview. */
  targetPreview?: (page: number) => Promise<PaperlessPage | null>;
}

/**
 * Gives the preview some pages to turn when the caller passes none. `OverlayFields` gets
 * `props.pages?.count` instead, so that this count stays out of the range choice.
 */
const BLANK_PAGES = { count: 12, current: 1 };
const NEW: OverlaySettings = { behind: true, range: ALL_PAGES, pageByPage: false };

/** One letterhead, or one page imported as a layer. */
export function OverlayDialog(props: OverlayDialogProps) {
  const { value, onApply, onClose, layerMode, layerNames = [], pages = BLANK_PAGES, targetPreview } = props;
  const app = useAppWindow();
  // These initial values are read on mount only: a later change of `value` does not reach a dialog
  // that is already open.
  const [template, setTemplate] = useState(() => value && templateOf(value));
  const [settings, setSettings] = useState<OverlaySettings>(() => settingsOf(value, layerMode));
  const [chosen, setChosen] = useState(() => choiceOf(settings.range));
  const [error, setError] = useState('');
  const [isReading, setReading] = useState(false);
  // A ref, because `apply` reads it after an await, when a state value caught by its closure would
  // be stale. The effect sets it to true itself, so that it is right again if React runs the
  // effect a second time after its cleanup.
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const [page, setPage] = useState(pages.current);
  const target = useTarget(page, targetPreview);
  // A negative index means that nothing is laid on the page shown: there is no template yet, or
  // none of its pages falls on this one. No image is requested then.
  const laid = template ? modelPageFor({ ...settings, ...template }, page) : -1;
  const model = useTemplateImage(template && laid >= 0 ? { ...template, pageIndex: laid } : null);
  // Merges into the latest settings, not those of the render that made this function. `choose`
  // calls it after awaits, during which the user can have changed other fields.
  const change = (part: Partial<OverlaySettings>) => setSettings(settings => ({ ...settings, ...part }));
  const { layer } = settings;
  const isImage = !!template && isFromImage(template.name);

  async function attempt(action: () => Promise<void>) {
    // One action at a time: a second click while a file is read or checked does nothing. The lock
    // is released in `finally`, so an early return or a failure frees it too.
    if (isReading) return;
    setError('');
    setReading(true);
    try {
      await action();
    } catch (error) {
      setError(describeLoadError(error));
    } finally {
      setReading(false);
    }
  }

  const choose = () =>
    attempt(async () => {
      // A layer takes only a PDF; an ordinary overlay may also be made from a PNG or JPEG picture.
      const file = layer
        ? await pickImageFile(app.platform, t('PDF du papier à en-tête'), ['pdf'])
        : await pickImageFile(app.platform, t('Modèle : PDF ou image (PNG, JPEG)'), ['pdf', 'png', 'jpg', 'jpeg']);
      // Without a file, or if `takesSaved` refuses it, the previous template and its settings stay
      // as they were.
      if (!file || !(await takesSaved(app, [file]))) return;
      const template = await readTemplate(file);
      setTemplate(template);
      // An image has no properties to take over, so a choice made for an earlier PDF is cleared
      // instead of travelling with the new overlay.
      if (isFromImage(template.name)) change({ properties: false });
    });

  const apply = () =>
    attempt(async () => {
      if (!template) return;
      const overlay = settleOverlay({ ...settings, ...template });
      // The pages are checked before anything is handed over, so that a damaged one keeps the
      // overlay out of the document.
      const damaged = await firstDamaged(overlay);
      // The user may have thought better of it.
      if (!isOpen.current) return;
      // Compared with undefined because 0 is a valid answer: index 0 is reported as page 1. The
      // throw lands in `attempt`, which shows the message and leaves the dialog open.
      if (damaged !== undefined) throw new Error(t('La page {page} du modèle est illisible.', { page: damaged + 1 }));
      onApply(overlay);
      onClose();
    });

  // Gives the first reason that holds: reading in progress, then a missing template, and the page
  // range only once there is a template.
  function refusalOf() {
    if (isReading) return t('Lecture…');
    if (template) return rangeRefusal(chosen);
    return layer ? t('Choisissez le PDF du modèle.') : t('Choisissez le modèle du papier à en-tête (PDF ou image).');
  }
  function remove() {
    onApply(null);
    onClose();
  }

  return (
    <Dialog
      title={layer ? t('Importer une page comme calque') : t('Papier à en-tête')}
      size="medium"
      onClose={onClose}
      answer={{ label: t('Appliquer'), give: apply, refusal: refusalOf() }}
      aside={value && <Button onClick={remove}>{t('Retirer')}</Button>}
    >
      <p className="hint">
        {layer
          ? t(
              'Une page d’un autre PDF (papier à en-tête, fond de page, logo et pied de page) est posée sur les pages du document. Elle est écrite dans les pages à l’enregistrement.',
            )
          : t(
              'Une page d’un autre PDF ou une image PNG ou JPEG (papier à en-tête, fond de page, logo et pied de page) est posée sur les pages du document. Elle est écrite dans les pages à l’enregistrement.',
            )}
      </p>
      <div className="overlay-choice">
        <div className="overlay-settings">
          <div className="overlay-template">
            <Button icon="open" disabled={isReading} onClick={choose}>
              {template
                ? t('Changer de modèle…')
                : layer
                  ? t('Choisir le PDF du modèle…')
                  : t('Choisir le modèle (PDF ou image)…')}
            </Button>
            {template && <span title={template.name}>{template.name}</span>}
          </div>
          {template && (
            <TemplatePages
              template={template}
              settings={settings}
              onPage={pageIndex => setTemplate({ ...template, pageIndex })}
              onChange={change}
            />
          )}
          <OverlayFields
            settings={settings}
            isImage={isImage}
            pageCount={props.pages?.count}
            layerNames={layerNames}
            onChange={change}
            pages={chosen}
            onPages={(chosen, range) => {
              setChosen(chosen);
              // An unfinished choice comes with a null range. It stays visible as entered, while
              // `settings` keeps the last valid range for the preview.
              if (range) change({ range });
            }}
          />
          <Trouble>{error}</Trouble>
        </div>
        <PagePreview
          label={t('Aperçu')}
          count={pages.count}
          page={page}
          onPage={setPage}
          height="var(--preview-height)"
          caption={template ? undefined : t('Choisissez le modèle : il s’affiche ici, posé sur la page.')}
        >
          <OverlayPreview target={target} model={model} {...settings} />
        </PagePreview>
      </div>
    </Dialog>
  );
}

/**
 * Copies just these fields because the template is spread after the settings: any other field of
 * the old overlay would override what the user has changed since.
 */
const templateOf = ({ name, bytes, pageCount, pageIndex }: Overlay): Template => ({
  name,
  bytes,
  pageCount,
  pageIndex,
});

function settingsOf(value: Overlay | null, layerMode?: boolean): OverlaySettings {
  // The default applies only where the overlay has no layer, so an existing layer is kept whatever
  // `layerMode` says. Otherwise a true `layerMode` gives a new layer, and a false or absent one
  // ends up as undefined.
  const { behind, range, pageByPage, once, position, fit, properties, layer = layerMode && newLayer() } = value ?? NEW;
  return compact({
    behind,
    range,
    pageByPage,
    once,
    position,
    fit,
    properties,
    layer: layer || undefined,
  }) as OverlaySettings;
}

/**
 * The effect depends on `draw`, so the caller must pass the same function from render to render,
 * as `OverlaysHost` does with `useCallback`; a new one each time would draw the page again after
 * each render.
 */
function useTarget(page: number, draw: OverlayDialogProps['targetPreview']) {
  const [target, setTarget] = useState<PaperlessPage | null>(null);
  // Without it, an empty page does as well.
  useEffect(() => draw && whenFound(draw(page), setTarget), [draw, page]);
  return target;
}
