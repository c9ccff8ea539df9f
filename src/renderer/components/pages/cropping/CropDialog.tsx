import './cropping.css';
import { useState } from 'react';
import { pagesAt } from '../../../../core/document/pageList';
import type { CropMargins } from '../../../../core/geometry/crop';
import { displaySize, pageSize } from '../../../../core/geometry/pageSize';
import { chosenPages } from '../../../../core/pages/pageChoice';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { formatMeasure } from '../../../state/viewer/viewAids';
import { displayPages } from '../../../state/viewer/viewer';
import { pickZone } from '../../../state/viewer/zonePick';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, FieldGroup, optionsOf, Row } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { PageFields } from '../../kit/controls/PageFields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Heading } from '../../kit/dialogs/Section';
import { useDialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import { DocumentPagePreview } from '../../kit/pages/DocumentPagePreview';
import { CropVeil } from './CropVeil';
import { cropPages, trimPages, whiteMargins } from './cropPages';
import { type CropOpening, cropUi, showCrop } from './openCrop';
import { cropSheet } from './sheets';

const SIDES = optionsOf<keyof CropMargins>({ top: t('Haut'), bottom: t('Bas'), left: t('Gauche'), right: t('Droite') });
const allSides = (margin: number): CropMargins => ({ top: margin, bottom: margin, left: margin, right: margin });

/** In pixels, of the longer side. */
const PREVIEW_SIZE = 330;

export default function CropDialog({ sheet, selected, ...initial }: CropOpening) {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  const [margins, setMargins] = useState(initial.margins);
  const [target, setTarget] = useState(initial.target);
  const [isSame, setSame] = useState(initial.isSame ?? false);
  const [message, setMessage] = useState('');
  const close = () => app.set(cropUi, { opening: null });
  const work = useDialogWork(t('recadrage'), close);

  const { page, source, surface, inFile, unit } = sheet;
  // All of it, and no veil but that of the dialog.
  const [shown] = useState(() => ({ ...page, size: pageSize(surface, inFile.rotate), crop: undefined }));
  const size = displaySize(shown.size, page.rotation);
  const { kept, problem } = cropSheet(sheet, margins);

  const offer = {
    pageCount: pages.length,
    current: pages.findIndex(({ id }) => id === page.id) + 1,
    selected: pages.flatMap(({ id }, index) => (selected.has(id) ? index + 1 : [])),
  };
  const chosen = chosenPages(target, offer);
  const ids = new Set(pagesAt(pages, chosen.pages).map(({ id }) => id));

  async function trace() {
    close();
    const zone = await pickZone(app, {
      hint: t('Tracez sur la page le rectangle à garder (Échap pour annuler).'),
      tooltip: t('Tracer sur la page le rectangle à garder'),
      onEscape: () => app.set(cropUi, { opening: { sheet, selected, margins, target, isSame } }),
    });
    const tracedPage = () => app.get(displayPages).find(({ id }) => id === zone?.pageId);
    if (zone) await showCrop(app, tracedPage, { selected, target }, zone.rect);
  }

  const takeWhiteMargins = () =>
    work.start(async (app, signal) => {
      const white = await whiteMargins(app, sheet, signal);
      setMessage(white ? t('Marges blanches de la page courante reprises.') : t('Page blanche : rien à rogner.'));
      if (white) {
        setSame(false);
        setMargins(white);
      }
      // False keeps the dialog: there is more to choose.
      return false;
    });

  return (
    <Dialog
      title={t('Recadrer les pages')}
      size="medium"
      answer={{
        label: t('Appliquer'),
        give: () => work.start((app, signal) => cropPages(app, ids, margins, signal)),
        refusal: problem ?? chosen.refusal,
      }}
      work={work}
      aside={
        <Button
          title={t('Marges à zéro : la page retrouve toute sa surface')}
          disabled={work.running}
          onClick={() => setMargins(allSides(0))}
        >
          {t('Réinitialiser')}
        </Button>
      }
      onClose={close}
    >
      <p className="hint">
        {t(
          'Les marges retirent les bords de la zone visible, dans le sens où la page est affichée. Rien n’est effacé du document : les parties retirées sont seulement masquées, à l’écran comme à l’impression.',
        )}
      </p>
      <div className="crop-choice">
        <div className="crop-settings">
          <WorkFields work={work}>
            <div className="crop-margins">
              {SIDES.map(({ value: side, label }) => (
                <FieldGroup key={side} label={label}>
                  <LengthInput
                    base="pt"
                    aria-label={t('Marge : {label}', { label })}
                    min={0}
                    value={margins[side]}
                    onChange={margin => setMargins(isSame ? allSides(margin) : { ...margins, [side]: margin })}
                  />
                </FieldGroup>
              ))}
            </div>
            <Checkbox
              label={t('Mêmes marges partout')}
              checked={isSame}
              onChange={isSame => {
                setSame(isSame);
                if (isSame) setMargins(allSides(margins.top));
              }}
            />
            <Row>
              <Button title={t('Tracer sur la page le rectangle à garder')} onClick={trace}>
                {t('Tracer sur la page…')}
              </Button>
              <Button
                title={t('Marges réglées sur les bords du contenu de la page courante (un peu d’air gardé)')}
                onClick={takeWhiteMargins}
              >
                {t('Supprimer les marges blanches')}
              </Button>
              <Button
                title={t('Chaque page visée (ci-dessous) est rognée selon ses propres marges blanches')}
                disabled={!!chosen.refusal}
                onClick={() => work.start((app, signal) => trimPages(app, ids, signal))}
              >
                {t('Marges blanches de chaque page')}
              </Button>
            </Row>
            <Heading icon="pages">{t('Appliquer à')}</Heading>
            <PageFields
              label={t('Appliquer à')}
              offer={offer}
              value={target}
              onChange={change => setTarget({ ...target, ...change })}
              choices={{
                all: t('Toutes les pages ({x})', { x: pages.length }),
                current: t('Page courante'),
                selected: true,
                range: true,
              }}
            />
          </WorkFields>
          {message && <p role="status">{message}</p>}
        </div>
        <div className="crop-sample">
          <div className="crop-preview" role="img" aria-label={t('Aperçu du recadrage')}>
            <DocumentPagePreview
              page={shown}
              source={source}
              width={(PREVIEW_SIZE * size.width) / Math.max(size.width, size.height)}
              overlay={view => <CropVeil view={view} kept={kept} />}
            />
          </div>
          <p>
            {t('Zone gardée : {width} × {height} (page courante).', {
              width: formatMeasure(Math.max(size.width * unit - margins.left - margins.right, 0), 'pt'),
              height: formatMeasure(Math.max(size.height * unit - margins.top - margins.bottom, 0), 'pt'),
            })}
          </p>
        </div>
      </div>
    </Dialog>
  );
}
