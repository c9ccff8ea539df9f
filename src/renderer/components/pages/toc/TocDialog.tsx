/*
 * Creates, updates, exports or deletes the document's table of contents. The chosen options, the
 * bookmarks and the place are combined into one `order`, which feeds both the preview and the
 * making of the table, so the two agree. When the document already has a table, it is replaced
 * where it stands and the fields for the place are left out. Placing and exporting are separate
 * pieces of work, of which the dialog shows one at a time.
 */
import './TocDialog.css';
import { useMemo, useState } from 'react';
import { bookmarkDepth } from '../../../../core/pages/toc/tocEntries';
import { defaultTocOptions, MOST_LEVELS, type TocOptions } from '../../../../core/pages/toc/tocOptions';
import { type TocPlace, tocOrder } from '../../../../core/pages/toc/tocOrder';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { useBookmarks } from '../../../state/document/sourceLists';
import { type FoundToc, pagesInOrder } from '../../../state/pages/toc';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { optionsOf, RadioGroup, Row, Trouble } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { useDialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import { FormatFields } from './FormatFields';
import { deleteToc, exportToc, placeToc } from './placeToc';
import { TocFields } from './TocFields';
import { TocPreview } from './TocPreview';

/** The number of the page follows the last. */
const PLACES = optionsOf({
  new: t('Dans un nouveau PDF'),
  before: t('Avant la page'),
  after: t('Après la page'),
});

interface ChosenPlace {
  kind: 'before' | 'after' | 'new';
  /** From 1. */
  page: number;
}

/**
 * Turns a page number into the id of that page. Numbers out of range are clamped: page 9 of 5
 * becomes the fifth, at index 4. Without any pages there is no id, and the table goes into a new
 * PDF.
 */
function placeOf(pages: readonly { id: string }[], { kind, page }: ChosenPlace): TocPlace {
  const pageId = pages[clamp(page, 1, pages.length) - 1]?.id;
  return kind === 'new' || !pageId ? { kind: 'new' } : { kind, pageId };
}

interface TocDialogProps {
  /** The one that the document has. */
  table: FoundToc | null;
  onClose(): void;
}

export default function TocDialog({ table, onClose }: TocDialogProps) {
  const app = useAppWindow();
  const pages = useSlice(pagesInOrder);
  const bookmarks = useBookmarks();
  // Read from the table only when the dialog first appears; a later change of `table` does not
  // overwrite what the user has chosen.
  const [chosen, setChosen] = useState<TocOptions>(() => table?.options ?? defaultTocOptions());
  const [chosenPlace, setChosenPlace] = useState<ChosenPlace>({ kind: 'before', page: 1 });
  const [trouble, setTrouble] = useState('');
  const placing = useDialogWork(t('table des matières'), onClose);
  // Gets an empty callback where placing gets `onClose`, as an export is no reason to close the
  // dialog.
  const exporting = useDialogWork(t('export de la table'), () => {});
  // The export takes precedence as long as it runs or has something to say; otherwise the state of
  // the placing is shown.
  const work = exporting.running || exporting.said || exporting.trouble ? exporting : placing;

  // At least 1, even while the bookmarks are read or when there are none.
  const depth = useMemo(() => clamp(bookmarkDepth(bookmarks ?? []), 1, MOST_LEVELS), [bookmarks]);
  // An existing table overrides the chosen place; `ids` are the pages that the new one takes over.
  const place = useMemo<TocPlace>(
    () => (table ? { kind: 'replace', ids: table.ids } : placeOf(pages, chosenPlace)),
    [table, pages, chosenPlace],
  );
  // Null until the bookmarks are read. The levels are capped for this calculation only: 3 chosen
  // with bookmarks 2 deep gives 2, while `chosen` keeps its 3.
  const order = useMemo(
    () => bookmarks && tocOrder(pages, bookmarks, { ...chosen, levels: Math.min(chosen.levels, depth) }, place),
    [bookmarks, pages, chosen, depth, place],
  );
  // Also 0 while the bookmarks are read, so the checks below look at `bookmarks` too before saying
  // that there are none.
  const length = order?.entries.length ?? 0;

  function make() {
    // An old export failure would otherwise keep `work` on the export and hide the placing.
    exporting.forgetTrouble();
    if (order) void placing.start((app, signal) => placeToc(app, order.options, place, signal));
  }
  function remove() {
    // `deleteToc` gives a text when it refuses. That text is shown and the dialog stays open;
    // without one it closes.
    const refusal = table && deleteToc(app, table);
    if (refusal) setTrouble(refusal);
    else onClose();
  }

  // While the bookmarks are read, the answer button is there but refuses with a reason; once they
  // turn out to give no entries, there is no answer at all. The first page of the table is its
  // index plus one, so a table at index 2 is announced as starting on page 3.
  return (
    <Dialog
      title={t('Table des matières')}
      size="medium"
      className="toc"
      answer={
        bookmarks && !length
          ? undefined
          : {
              label: table ? t('Mettre à jour la table') : t('Créer'),
              give: make,
              refusal: !bookmarks && t('Lecture des signets…'),
            }
      }
      work={work}
      aside={
        table && (
          <>
            <Button disabled={work.running} onClick={remove}>
              {t('Supprimer la table')}
            </Button>
            <Button disabled={work.running} onClick={() => exporting.start(app => exportToc(app, table))}>
              {t('Exporter…')}
            </Button>
          </>
        )
      }
      onClose={onClose}
    >
      <p className="hint whole-line">
        {table
          ? t(
              'Le document a une table des matières ({pages} page(s), à partir de la page {first}). Mettre à jour la refait d’après les signets actuels, au même endroit.',
              { pages: table.ids.size, first: pages.findIndex(({ id }) => table.ids.has(id)) + 1 },
            )
          : t('La table reprend les signets du document ; chaque ligne mène à sa page.')}
      </p>
      <WorkFields className="toc-fields" work={work}>
        <FormatFields options={chosen} onChoose={setChosen} />
        <TocFields options={chosen} depth={depth} length={length} onChange={setChosen} />
        {!table && (
          <Section icon="folder" title={t('Emplacement')}>
            <Row>
              <RadioGroup
                label={t('Emplacement')}
                value={chosenPlace.kind}
                options={PLACES}
                onChange={kind => setChosenPlace({ ...chosenPlace, kind })}
              />
              <NumberField
                aria-label={t('Numéro de page')}
                style={{ width: 80 }}
                value={chosenPlace.page}
                min={1}
                max={pages.length}
                disabled={chosenPlace.kind === 'new'}
                onChange={page => setChosenPlace({ ...chosenPlace, page })}
              />
            </Row>
          </Section>
        )}
      </WorkFields>
      <div className="toc-preview">
        {(!bookmarks || length > 0) && <TocPreview order={order ?? undefined} onTrouble={setTrouble} />}
      </div>
      <div className="whole-line">
        {bookmarks && !length && (
          <Trouble>{t('Aucun signet ne vise une page du document : créez d’abord des signets.')}</Trouble>
        )}
        <Trouble>{trouble}</Trouble>
      </div>
    </Dialog>
  );
}
