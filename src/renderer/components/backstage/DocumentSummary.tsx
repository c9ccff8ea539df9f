/*
 * Shows the main properties of the open document. Title, author and page count come from the
 * document state and follow its changes; size, version and dates are read asynchronously from the
 * first source and, where there is a path, from the disk. Nothing is drawn until those facts are
 * there for the current file.
 */
import { useEffect, useState } from 'react';
import { t, ts } from '../../i18n';
import { type DocumentSource, editableDoc } from '../../pdf/opening/source';
import type { Platform } from '../../platform/platform';
import { documentState, documentTitle, type FileName } from '../../state/document/document';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { shownDate } from '../kit/shownDate';
import { sizeText } from '../kit/sizeText';

async function readFacts(platform: Platform, source: DocumentSource, { location }: FileName) {
  const { readFileFacts } = await import('../../../core/opening/docFacts');
  const facts = readFileFacts(await editableDoc(source), source.bytes);
  // Without a location nothing is looked up: onDisk stays undefined and the facts come from the
  // opened bytes alone.
  const [onDisk] = location ? await platform.fileInfo([location]) : [];
  // After a save the file is no longer the one that was opened.
  const wasSaved = onDisk && onDisk.size !== source.bytes.length;
  // Spread last, so that what the disk says replaces the size. With 1000 bytes opened and 1200 on
  // disk, 1200 is shown.
  return { ...facts, size: source.bytes.length, ...(wasSaved && onDisk) };
}

export function DocumentSummary() {
  const app = useAppWindow();
  const { sources, file, pages, extras } = useSlice(documentState);
  const name = useSlice(documentTitle);
  const [source] = sources;
  const [read, setRead] = useState<{ file: FileName; facts: Awaited<ReturnType<typeof readFacts>> }>();
  useEffect(() => {
    if (!source || !file) return;
    readFacts(app.platform, source, file).then(
      facts => setRead({ file, facts }),
      () => undefined, // the rest of the page does without
    );
  }, [app, source, file]);
  // The facts are kept with the file they were read for, so those of a previous file, or of a read
  // that ends late, do not appear under the new name.
  if (!read || read.file !== file) return null;

  const { size, version, created, modified } = read.facts;
  // An empty author or location loses its row; an absent version keeps its row, with a dash.
  const rows = [
    [t('Auteur'), extras.info.author],
    [t('Pages'), pages.length],
    [t('Taille'), sizeText(size)],
    [t('Version PDF'), version ?? '—'],
    [t('Créé le'), shownDate(created, 'medium') ?? '—'],
    [t('Modifié le'), shownDate(modified, 'medium') ?? '—'],
    [ts('Emplacement', 'Emplacement (dossier du fichier)'), file.location],
  ].filter(([, value]) => value);
  return (
    <section className="home-column document-summary" aria-label={t('Propriétés du document')}>
      <h2 className="copyable">{extras.info.title || name}</h2>
      <dl>
        {rows.map(([term, value]) => (
          <div key={term}>
            <dt className="hint">{term}</dt>
            <dd className="copyable">{value}</dd>
          </div>
        ))}
      </dl>
      <Button onClick={() => app.command('properties')}>{t('Toutes les propriétés…')}</Button>
    </section>
  );
}
