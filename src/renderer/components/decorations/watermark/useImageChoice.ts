import { useState } from 'react';
import type { WatermarkSettings } from '../../../../core/decorations/watermark';
import type { DraftItem } from '../../../../core/decorations/watermarkDraft';
import { base64Bytes } from '../../../../core/pdf/decodeBase64';
import { capitalised } from '../../../../shared/capitalised';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { pickImageFile, readImageFile } from '../../../pdf/pictures/imageFiles';
import { useAppWindow } from '../../../window/hooks';
import { takesSaved } from '../../files/incoming/takesSaved';
import { pdfWatermark } from './pdfWatermark';

const WATERMARK_IMAGE_EXTENSIONS = 'png jpg jpeg tif tiff bmp dib gif webp pcx pdf'.split(' ');

interface ChosenPdf {
  bytes: Uint8Array;
  pages: number;
}

type ImagePart = Pick<WatermarkSettings, 'image'> & { pdf: WatermarkSettings['pdf'] | undefined };

export type ImageChoice = ReturnType<typeof useImageChoice>;

/** Brings pictures and PDF pages into watermarks. They may arrive late: `onImage` is told for which one each was wanted. */
export function useImageChoice(onImage: (id: number, image: ImagePart) => void) {
  const app = useAppWindow();
  const [busy, setBusy] = useState(false);
  const [trouble, setTrouble] = useState('');
  /** The whole files of which watermarks show a page, for as long as the dialog is open. */
  const [files, setFiles] = useState<ReadonlyMap<number, ChosenPdf>>(new Map());

  async function attempt(action: () => Promise<void>) {
    setBusy(true);
    try {
      await action();
    } catch (error) {
      setTrouble(capitalised(describeLoadError(error)));
    } finally {
      setBusy(false);
    }
  }

  function take(id: number, image: ImagePart) {
    onImage(id, image);
    setTrouble('');
  }

  return {
    busy,
    trouble,
    setTrouble,
    pagesFor: (id: number) => files.get(id)?.pages ?? 1,

    choose: ({ id }: DraftItem) =>
      attempt(async () => {
        const file = await pickImageFile(app.platform, t('Image du filigrane, ou PDF'), WATERMARK_IMAGE_EXTENSIONS);
        if (!file || !(await takesSaved(app, [file]))) return;
        const { name, bytes } = file;
        if (!/\.pdf$/i.test(name)) return take(id, { image: await readImageFile(file), pdf: undefined });
        const { pdf, image, pages } = await pdfWatermark({ name, bytes, pageIndex: 0, marked: false });
        setFiles(files => new Map(files).set(id, { bytes, pages }));
        take(id, { image, pdf });
      }),

    /** Another page of its file, or another part of the page. */
    refreshPdfPage: ({ id, settings: { pdf } }: DraftItem, change: { page?: number; marked?: boolean }) =>
      attempt(async () => {
        if (!pdf) return;
        const { name } = pdf;
        const { page = pdf.page, marked = !!pdf.marked } = change;
        const file = files.get(id);
        const choice = file
          ? { bytes: file.bytes, pageIndex: page - 1 }
          : { bytes: base64Bytes(pdf.base64), pageIndex: 0 };
        const prepared = await pdfWatermark({ name, marked, pageNumber: page, ...choice });
        take(id, { image: prepared.image, pdf: prepared.pdf });
      }),
  };
}
