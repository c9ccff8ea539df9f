import { useState } from 'react';
import { numberedPages } from '../../../core/bates/batesFacts';
import { batesNumber } from '../../../core/decorations/bates';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { t } from '../../i18n';
import { batesFacts } from '../../state/bates/batesFacts';
import type { BatesFile } from '../../state/bates/batesJob';
import { useSlice } from '../../window/hooks';
import { EnlargeablePage } from '../batch/preview/EnlargeablePage';
import { Trouble } from '../kit/controls/fields';
import { PageSlider } from '../kit/controls/PageSlider';
import { useFacts } from './useFacts';
import { type ShownSample, useSamplePage } from './useSamplePage';

interface BatesPreviewProps {
  files: readonly BatesFile[];
  /** Of the file that is shown. */
  index: number;
  /** The settings that count. */
  settings: HeaderFooterSettings;
  /** The pages make room for the header and footer. */
  shrink: boolean;
  /** The PDFs within portfolios are numbered. */
  portfolios: boolean;
}

/** A page of a file as it will be once it is numbered. It also has all files of the list read: see `batesFacts`. */
export function BatesPreview({ files, index, settings, shrink, portfolios }: BatesPreviewProps) {
  const { known } = useSlice(batesFacts);
  const [chosen, setChosen] = useState({ location: '', page: 1 });
  const changes = useFacts(files, index);
  const file = files[index];
  const pagesOf = ({ location }: BatesFile) => {
    const facts = known.get(location);
    return facts && numberedPages(facts, portfolios);
  };
  const { pages = 0, trouble } = (file && pagesOf(file)) ?? {};
  const number = chosen.location === file?.location ? Math.min(chosen.page, Math.max(pages, 1)) : 1;
  const counts = files.slice(0, index).map(earlier => pagesOf(earlier)?.pages);
  const before = counts.includes(undefined) ? undefined : counts.reduce<number>((sum, count = 0) => sum + count, 0);
  const wanted = pages && !trouble ? { settings, shrink, portfolios, before, number } : undefined;
  const { shown, trouble: notDrawn } = useSamplePage(file, changes, wanted);

  function content() {
    if (!file) return <p className="hint">{t('Ajoutez des fichiers pour voir l’aperçu.')}</p>;
    const error = trouble ?? notDrawn;
    if (error) return <Trouble>{t('« {name} » : {error}', { name: file.name, error })}</Trouble>;
    if (!shown) return <p className="hint">{t('Préparation de l’aperçu…')}</p>;
    const { name } = shown.file;
    return (
      <EnlargeablePage
        pdf={shown.pdf}
        pageIndex={0}
        size={shown.size}
        name={name}
        slider={
          <PageSlider
            count={Math.max(pages, 1)}
            page={number}
            onPage={page => setChosen({ location: file.location, page })}
          />
        }
        caption={captionOf(shown, pagesOf(shown.file)?.pages)}
      />
    );
  }
  return (
    <section className="batch-preview" aria-label={t('Aperçu de la numérotation')}>
      {content()}
    </section>
  );
}

function captionOf({ file, inside, wanted }: ShownSample, count = 1) {
  const { number, before, settings } = wanted;
  const place = t('page {page} sur {count}', { page: number, count });
  const { pdf, page } = inside ?? {};
  return [
    file.name,
    inside ? `${place} ${t('(PDF {k} du porte-documents, page {page})', { k: pdf, page })}` : place,
    before === undefined ? t('numéro en cours de calcul…') : batesNumber(settings.bates, before + number),
  ].join(' — ');
}
