import { useMemo } from 'react';
import { shapeLabel } from '../../../../core/addedObjects/shapes';
import type { ImageBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import type { NewLink } from '../../../../core/links/newLink';
import { groupBy } from '../../../../shared/groupBy';
import { t } from '../../../i18n';
import { additions, editorUi } from '../../../state/advancedEditor/editorUi';
import { documentState } from '../../../state/document/document';
import { formatMeasure } from '../../../state/viewer/viewAids';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { binaryUrl } from '../../kit/binaryUrl';
import { Button, IconButton } from '../../kit/controls/Button';
import { goBox } from '../goTo';
import { boxLabel } from './boxLabel';
import { removeBox } from './changeBoxes';
import { startShape } from './draw';
import { goImage, useOwnImages } from './ownImages';
import { ShapeIcon } from './ShapeIcon';
import { SHAPES } from './ShapesButton';
import { removeLink } from './webLinks';

/** What is drawn on the pages, and what was put there. */
export function GraphicsPane() {
  const pages = useSlice(documentState, state => state.pages);
  const numbers = useMemo(() => new Map(pages.map(({ id }, index) => [id, index + 1])), [pages]);
  return (
    <div className="graphics-pane">
      <ShapeButtons />
      <AddedThings numbers={numbers} />
      <OwnImages numbers={numbers} />
    </div>
  );
}

function ShapeButtons() {
  const app = useAppWindow();
  const drawn = useSlice(editorUi, ({ drawing }) => (drawing?.kind === 'shape' ? drawing.shape : null));
  return (
    <section>
      <h2>{t('Dessiner une forme')}</h2>
      {/* biome-ignore lint/a11y/useSemanticElements: they are no part of a form */}
      <div className="shape-buttons" role="group" aria-label={t('Formes')}>
        {SHAPES.map(shape => (
          <Button
            key={shape}
            kind="plain"
            aria-pressed={shape === drawn}
            title={t('{shape} : tracez-la sur la page', { shape: shapeLabel(shape) })}
            onClick={() => startShape(app, shape)}
          >
            <ShapeIcon shape={shape} />
            {shapeLabel(shape)}
          </Button>
        ))}
      </div>
    </section>
  );
}

type Numbers = ReadonlyMap<string, number>;

const PageHint = ({ page }: { page: number | undefined }) =>
  page !== undefined && <span className="hint">{t('(page {page})', { page })}</span>;

function AddedThings({ numbers }: { numbers: Numbers }) {
  const app = useAppWindow();
  const { boxes, links: added } = useSlice(additions);
  const pages = useSlice(documentState, state => state.pages);
  const chosen = useSlice(editorUi, ({ box }) => box);
  const onPages = groupBy(boxes, ({ page }) => page);
  const links = pages.flatMap(({ id, newLinks }) =>
    newLinks.flatMap(link => (added.includes(link.id) ? { page: id, link } : [])),
  );
  if (!boxes.length && !links.length)
    return (
      <p className="hint">{t('Aucun objet ajouté. Onglet Insertion : image, zone de texte, tableau, forme, lien.')}</p>
    );
  return (
    <ul>
      {pages
        .flatMap(({ id }) => onPages.get(id) ?? [])
        .map(box => (
          <li key={box.id}>
            <Button kind="plain" aria-current={box.id === chosen || undefined} onClick={() => goBox(app, box)}>
              {box.kind === 'image' && <Miniature image={box} />}
              {boxLabel(box)}
              <PageHint page={numbers.get(box.page)} />
            </Button>
            <IconButton icon="delete" label={t('Supprimer')} onClick={() => removeBox(app, box.id)} />
          </li>
        ))}
      {links.map(({ page, link }) => (
        <li key={link.id}>
          <span>
            {t('Lien : {url}', { url: addressOf(link) })}
            <PageHint page={numbers.get(page)} />
          </span>
          <IconButton icon="delete" label={t('Supprimer')} onClick={() => removeLink(app, link.id)} />
        </li>
      ))}
    </ul>
  );
}

const addressOf = ({ target }: NewLink) => (target.kind === 'url' ? target.url : '');

function Miniature({ image: { binary, format } }: { image: ImageBox }) {
  const url = binaryUrl(binary, format === 'png' ? 'image/png' : 'image/jpeg');
  return url && <img src={url} alt="" />;
}

function OwnImages({ numbers }: { numbers: Numbers }) {
  const app = useAppWindow();
  const images = useOwnImages();
  return (
    <section>
      <h2>{t('Images d’origine')}</h2>
      {!images?.length ? (
        <p className="hint">
          {images
            ? t('Aucune image dans les pages lues (faites défiler les autres pages pour les lire).')
            : t('Lecture des images des pages…')}
        </p>
      ) : (
        <ul>
          {images.map(image => {
            const [x1, y1, x2, y2] = image.rect;
            return (
              <li key={`${image.pageId} ${image.key}`}>
                <Button kind="plain" title={t('Afficher cette image sur sa page')} onClick={() => goImage(app, image)}>
                  {`${t('Image')} ${formatMeasure([x2 - x1, y2 - y1], 'pt')} `}
                  <PageHint page={numbers.get(image.pageId)} />
                </Button>
              </li>
            );
          })}
        </ul>
      )}
    </section>
  );
}
