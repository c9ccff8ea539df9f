/*
 * Previews an Office file as a PDF, converted when the user asks for it. The result goes to the
 * shared map and then to `PdfPages`; coming back to the file finds it there and skips the button.
 * A failure is shown below the button, which can be pressed again.
 */
import { useEffect, useRef, useState } from 'react';
import type { Attachment } from '../../../../core/document/attachment';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { Button } from '../../kit/controls/Button';
import { Trouble } from '../../kit/controls/fields';
import { PdfPages } from './PdfPages';

/** An Office file as a PDF. Fails with a sentence for the user. */
export type Convert = (file: Attachment, signal: AbortSignal) => Promise<Uint8Array>;

interface OfficePreviewProps {
  file: Attachment;
  /** Absent where Office files can't be converted. */
  convert?: Convert | undefined;
  /** By the ids of their files: who comes back to one doesn't wait again. */
  converted: Map<string, Uint8Array>;
}

export function OfficePreview({ file, convert, converted }: OfficePreviewProps) {
  const [pdf, setPdf] = useState(() => converted.get(file.id));
  const [isConverting, setIsConverting] = useState(false);
  const [failure, setFailure] = useState('');
  const leaving = useRef<AbortController>(null);
  // Leaving the file aborts the conversion that is running at that moment, hence the ref and not a
  // value caught by the first drawing.
  useEffect(() => () => leaving.current?.abort(), []);

  async function show(convert: Convert) {
    leaving.current = new AbortController();
    const { signal } = leaving.current;
    setIsConverting(true);
    setFailure('');
    try {
      const pdf = await convert(file, signal);
      // Kept even if the user has left meanwhile: a conversion that ends all the same is there on
      // return. Only the state of this component is spared after the abort.
      converted.set(file.id, pdf);
      if (!signal.aborted) setPdf(pdf);
    } catch (error) {
      if (!signal.aborted) setFailure(describeLoadError(error));
    } finally {
      if (!signal.aborted) setIsConverting(false);
    }
  }

  if (pdf) return <PdfPages bytes={pdf} />;
  if (!convert) return <p className="hint">{t('Aperçu non disponible ici : ouvrez le fichier.')}</p>;
  const hint = isConverting
    ? t('Conversion pour l’aperçu… (jusqu’à une minute)')
    : t('(converti par le convertisseur Office du poste : Microsoft Office ou LibreOffice)');
  return (
    <>
      <Button disabled={isConverting} onClick={() => show(convert)}>
        {t('Afficher l’aperçu')}
      </Button>
      <p className="hint">{hint}</p>
      <Trouble>{failure}</Trouble>
    </>
  );
}
