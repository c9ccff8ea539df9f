/*
 * Shows the fields of an image watermark: the button that picks the file, the width, the full-page
 * box and, for an image taken from a PDF, its page and marked area. Width and full page go
 * straight to the draft through change, while whatever needs the file read again goes through
 * images.
 */
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import type { ImageChoice } from './useImageChoice';
import type { ItemProps } from './WatermarkDialog';

/**
 * In percent. Takes the place of a width of 0 or an empty one, so the stored scale is then 0.5.
 */
const USUAL_WIDTH = 50;

export function ImageFields({ item, change, images }: ItemProps & { images: ImageChoice }) {
  // The scale is a fraction of the page, shown as a percentage: 0.25 reads as 25. With cover on,
  // the width field is disabled but the scale is kept.
  const { image, pdf, scale, cover = false } = item.settings;
  const { busy } = images;
  // The page list is offered only above 1; otherwise the page number is shown as plain text.
  const pages = images.pagesFor(item.id);
  return (
    <>
      <Row>
        <Button
          title={t('Image (PNG, JPEG, TIFF, BMP, DIB, GIF, WebP, PCX) ou page d’un PDF')}
          disabled={busy}
          onClick={() => images.choose(item)}
        >
          {image ? t('Changer d’image…') : t('Choisir une image…')}
        </Button>
        <label>
          {t('Largeur')}
          <NumberField
            min={0}
            max={100}
            disabled={cover}
            value={Math.round(scale * 100)}
            onChange={width => change({ scale: (width || USUAL_WIDTH) / 100 })}
          />
          {t('% de la page')}
        </label>
        <Checkbox
          label={t('Page entière')}
          title={t("L'image est étirée sur toute la page (fond de page).")}
          checked={cover}
          onChange={on => change({ cover: on || undefined })}
        />
      </Row>
      {pdf && (
        <Row>
          <span className="hint">{t('Page d’un PDF : {name}', { name: pdf.name })}</span>
          {pages > 1 ? (
            <Select
              label={t('Page')}
              value={pdf.page}
              options={Array.from({ length: pages }, (_, index) => ({ value: index + 1, label: String(index + 1) }))}
              disabled={busy}
              onChange={page => images.refreshPdfPage(item, { page })}
            />
          ) : (
            <span className="hint">{t('page {page}', { page: pdf.page })}</span>
          )}
          <Checkbox
            label={t('Zone marquée seulement')}
            title={t('Seulement le contenu de la page (texte, logo, dessins), sans ses marges blanches.')}
            checked={!!pdf.marked}
            disabled={busy}
            onChange={marked => images.refreshPdfPage(item, { marked })}
          />
        </Row>
      )}
    </>
  );
}
