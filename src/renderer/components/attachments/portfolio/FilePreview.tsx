/*
 * Shows a preview of one attached file, with buttons to its neighbours. `Content` chooses by the
 * kind of file: PDF, image and text are read at once through `Loaded`, while Office files wait for
 * the user in `OfficePreview`. `Loaded` runs its reading once, shows a hint until it ends, then
 * draws the result or a note on why there is none. Leaving the file aborts the signal, and a late
 * answer is dropped.
 */
import './FilePreview.css';
import { type ComponentProps, type ReactNode, useEffect, useState } from 'react';
import type { Attachment } from '../../../../core/document/attachment';
import { extensionOf } from '../../../../core/document/canOpenAttachment';
import { decodeText } from '../../../../core/document/readText';
import { t } from '../../../i18n';
import { NoPreview } from '../../../pdf/pictures/noPreview';
import { shrinkPicture } from '../../../pdf/pictures/shrinkPicture';
import { attachmentBytes } from '../../../state/attachments/attachments';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow } from '../../../window/hooks';
import { IconButton } from '../../kit/controls/Button';
import { type Convert, OfficePreview } from './OfficePreview';
import { PdfPages } from './PdfPages';
import { Picture } from './Picture';
import { IMAGE_TYPES, NO_PREVIEW, previewContents, previewKind } from './previewContents';

interface FilePreviewProps {
  file: Attachment;
  /** Absent where Office files can't be converted. */
  convert?: Convert | undefined;
  /** Absent at the ends of the list. */
  onPrevious?: (() => void) | undefined;
  onNext?: (() => void) | undefined;
  onClose(): void;
}

/** Sharp on a fine screen too. */
const IMAGE_PIXELS = 1040;
/**
 * 134,217,728 bytes, passed on for PDFs and images; a text is read only as far as it is shown.
 */
const MOST_BYTES = 128 * 1024 ** 2;
const TEXT_BYTES = 6000;

export function FilePreview({ file, convert, onPrevious, onNext, onClose }: FilePreviewProps) {
  const { id, name } = file;
  // Lives here and not in `Content`, which is made anew for each file and would forget the
  // conversions.
  const [converted] = useState(() => new Map<string, Uint8Array>());
  return (
    <section className="file-preview" aria-label={t('Aperçu de {name}', { name })}>
      <header>
        <IconButton icon="chevronLeft" label={t('Élément précédent')} disabled={!onPrevious} onClick={onPrevious} />
        <IconButton icon="chevronRight" label={t('Élément suivant')} disabled={!onNext} onClick={onNext} />
        <strong title={name}>{name}</strong>
        <IconButton icon="dismiss" label={t('Fermer l’aperçu')} onClick={onClose} />
      </header>
      <Content key={`${id} ${extensionOf(name)}`} file={file} convert={convert} converted={converted} />
    </section>
  );
}

/** The preview is made anew for another file, and goes on with the one that it began with. */
function Content({ file: given, ...office }: ComponentProps<typeof OfficePreview>) {
  // The key of `Content` is the id with the extension. Renaming `a.txt` to `b.txt` therefore keeps
  // the preview as it is, while `a.png` starts another.
  const [file] = useState(given);
  const type = IMAGE_TYPES.get(extensionOf(file.name)) ?? '';
  switch (previewKind(file)) {
    case 'pdf':
      return (
        <Loaded load={app => previewContents(app, file, MOST_BYTES)}>{bytes => <PdfPages bytes={bytes} />}</Loaded>
      );
    case 'image':
      return (
        <Loaded
          load={async (app, signal) =>
            shrinkPicture(await previewContents(app, file, MOST_BYTES), type, IMAGE_PIXELS, signal)
          }
        >
          {image => <Picture image={image} alt={file.name} />}
        </Loaded>
      );
    case 'text':
      return <Loaded load={app => beginningOfText(app, file)}>{text => <pre>{text}</pre>}</Loaded>;
    case 'office':
      return <OfficePreview file={file} {...office} />;
    default:
      return <p className="hint">{t('Pas d’aperçu pour ce type de fichier : ouvrez-le ou enregistrez-le.')}</p>;
  }
}

interface LoadedProps<Result> {
  /** Called once. What comes after the end of `signal` is dropped. */
  load(app: AppWindow, signal: AbortSignal): Promise<Result>;
  children(result: Result): ReactNode;
}

function Loaded<Result>({ load, children }: LoadedProps<Result>) {
  const app = useAppWindow();
  // Callers pass a new function at each drawing. As a dependency of the effect it would abort the
  // reading and start it again every time.
  const [first] = useState(() => load);
  const [loaded, setLoaded] = useState<{ result: Result } | { note: string }>();
  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    // Only a `NoPreview` carries a sentence to show; any other error gives the general note.
    first(app, signal).then(
      result => signal.aborted || setLoaded({ result }),
      error => signal.aborted || setLoaded({ note: error instanceof NoPreview ? error.message : NO_PREVIEW }),
    );
    return () => leaving.abort();
  }, [app, first]);
  if (!loaded) return <p className="hint">{t('Lecture…')}</p>;
  return 'note' in loaded ? <p className="hint">{loaded.note}</p> : children(loaded.result);
}

async function beginningOfText(app: AppWindow, file: Attachment) {
  // One byte more than is shown tells whether the file goes on. With 6000 bytes the text is shown
  // whole; with 6001 the first 6000 are shown, followed by `…`.
  const bytes = await attachmentBytes(app, file, TEXT_BYTES + 1);
  const isCut = !!bytes && bytes.length > TEXT_BYTES;
  const text = bytes && decodeText(bytes.subarray(0, TEXT_BYTES), isCut);
  // Becomes the general note in `Loaded`. Only undefined counts as a failure; an empty text is a
  // result.
  if (text === undefined) throw new Error('no text can be read');
  return isCut ? `${text}…` : text;
}
