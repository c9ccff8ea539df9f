import { useEffect, useRef, useState } from 'react';
import { t } from '../../../i18n';
import { type CoverLook, coverPicture } from '../coverPicture';

/** In pixels of the window. */
const WIDTH = 280;

/**
 * The cover of a template that is being edited. The last picture stays until the next one is there; while someone types,
 * one is made after the other.
 */
export function LivePreview({ color, fields, background, textTop }: CoverLook) {
  const [picture, setPicture] = useState('');
  useEffect(() => () => URL.revokeObjectURL(picture), [picture]);
  const earlier = useRef(Promise.resolve());

  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    const show = (image?: Blob) => signal.aborted || setPicture(image ? URL.createObjectURL(image) : '');
    // A background that can't be drawn leaves an empty sheet, as on the panel.
    earlier.current = earlier.current.then(async () => {
      if (signal.aborted) return;
      await coverPicture({ color, fields, background, textTop }, 2 * WIDTH, signal).then(show, () => show());
    });
    return () => leaving.abort();
  }, [color, fields, background, textTop]);

  return (
    <figure className="envelope-preview" style={{ width: WIDTH }}>
      <figcaption>{t('Aperçu')}</figcaption>
      <div>{picture && <img src={picture} alt={t('Aperçu')} />}</div>
    </figure>
  );
}
