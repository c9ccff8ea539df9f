import { useEffect, useEffectEvent, useState } from 'react';
import { startPdf } from '../../../pdf/opening/engine';
import { useAppWindow } from '../../../window/hooks';
import type { ListedFile } from './fileList';
import type { ShownFile } from './PagePicker';
import { fileOf } from './useFileList';

/** A file in the rendering engine, for as long as it is shown; null when the engine can't open it. */
export function useShownFile(item: ListedFile): ShownFile | null | undefined {
  const app = useAppWindow();
  const [shown, setShown] = useState<ShownFile | null>();
  const read = useEffectEvent(() => fileOf(app, item));
  const { file, sizes } = item;

  // biome-ignore lint/correctness/useExhaustiveDependencies: with its password it is another file
  useEffect(() => {
    if (!sizes) return;
    let isOver = false;
    let end: (() => unknown) | undefined;
    const open = async () => {
      const { bytes, password } = await read();
      const { forEngine } = await import('../../../pdf/opening/readSource');
      const given = await forEngine(bytes, password);
      if (isOver) return;
      const { pdf, destroy } = await startPdf(given.bytes, given.password);
      end = destroy;
      if (isOver) return destroy();
      const contentConfig = pdf.getOptionalContentConfig();
      contentConfig.catch(() => {});
      setShown({ pdf, sizes, contentConfig });
    };
    open().catch(() => isOver || setShown(null));
    return () => {
      isOver = true;
      setShown(undefined);
      void end?.();
    };
  }, [file, sizes]);
  return shown;
}
