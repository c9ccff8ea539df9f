/*
 * Shows one file's pages as they are decoded, with a strip of thumbnails from two pages on. The
 * effect owns the object URLs: load adds one for each page and copies the list into state, and the
 * cleanup stops load and revokes them. Until a first page arrives, a hint stands in its place.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { t } from '../../i18n';
import type { FileReference } from '../../platform/batch';

/** Gives the pages of a file one after the other, as pictures. */
export type PreviewFile = (file: FileReference) => AsyncIterable<Blob>;

interface InboxPreviewProps {
  file: FileReference | undefined;
  preview: PreviewFile;
}

/** Made anew for each file. */
export function InboxPreview({ file, preview }: InboxPreviewProps) {
  const [pages, setPages] = useState<readonly string[]>([]);
  const [isComplete, setComplete] = useState(false);
  const [current, setCurrent] = useState(0);

  // Both arguments belong to one run of the effect, so a load that outlives its run can't touch
  // the list of a later one.
  const load = useEffectEvent(async (isOver: () => boolean, addresses: string[]) => {
    try {
      for await (const page of file ? preview(file) : []) {
        // Asked before the URL is made: one added after the cleanup would stay unrevoked.
        if (isOver()) return;
        addresses.push(URL.createObjectURL(page));
        // A copy, because React skips a redraw when it is given the same array again.
        setPages([...addresses]);
      }
    } catch {
      // What can't be shown may still open; if not, the opening says why.
    }
    // Also reached without a file or after a failure; pages that came before the failure stay on
    // show.
    if (!isOver()) setComplete(true);
  });
  useEffect(() => {
    const addresses: string[] = [];
    let isOver = false;
    void load(() => isOver, addresses);
    return () => {
      isOver = true;
      for (const address of addresses) URL.revokeObjectURL(address);
    };
  }, []);

  // Undefined while there are no pages, which brings up the hint.
  const shown = pages[current];
  const hint = !file
    ? t('Choisissez une numérisation pour la voir ici.')
    : isComplete
      ? t('Pas d’aperçu')
      : t('Aperçu…');
  return (
    <div className="inbox-preview">
      <div className="inbox-page">{shown ? <img src={shown} alt={t('Aperçu')} /> : <p className="hint">{hint}</p>}</div>
      {pages.length > 1 && (
        <div className="inbox-strip" role="listbox" aria-label={t('Pages de la numérisation')}>
          {pages.map((address, index) => {
            const name = t('Page {n}', { n: index + 1 });
            return (
              <button
                key={address}
                type="button"
                className="inbox-thumbnail"
                role="option"
                aria-selected={index === current}
                title={name}
                onClick={() => setCurrent(index)}
              >
                <img src={address} alt={name} />
              </button>
            );
          })}
        </div>
      )}
    </div>
  );
}
