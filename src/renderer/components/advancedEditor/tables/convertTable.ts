import { extraId } from '../../../../core/advancedEditor/additions/advancedExtras';
import { printedTable } from '../../../../core/advancedEditor/additions/printedTable';
import { toPageRect } from '../../../../core/advancedEditor/layout/boxObjects';
import type { Rect } from '../../../../core/document/geometry';
import { changePage } from '../../../../core/document/pageList';
import { totalRotation } from '../../../../core/document/pageSize';
import { t } from '../../../i18n';
import { editOf, makeEdit, pageTextBlocks, wordsInZone, zoneCuts } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { changeDraft, editorUi, say } from '../../../state/advancedEditor/editorUi';
import { documentState, sourceLookup } from '../../../state/document/document';
import { showSettling, withEdit } from '../../../state/typing/textEditing';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { selectBox } from '../objects/selectBox';
import { withoutParts } from './withoutParts';

/** In points. */
const LEAST_SIDE = 8;

/** Makes a table of one that is printed on a page, in a zone of the page as it is shown. */
export const convertTable = (app: AppWindow, pageId: string, [left, top, right, bottom]: Rect) =>
  app.run(t('Tableau d’origine'), async app => {
    finishTyping(app);
    const page = app.get(documentState).pages.find(({ id }) => id === pageId);
    const source = page && app.get(sourceLookup)(page.sourceId);
    const size = page && sizeIn(source, page);
    const [width, height] = [right - left, bottom - top];
    if (!source || !size || width < LEAST_SIDE || height < LEAST_SIDE) return;
    const rotation = totalRotation(size, page.rotation);
    if (rotation) return say(app, t('Tableau d’origine : seulement sur une page droite (non tournée).'));

    const zone = toPageRect({ view: size.view, rotation }, left, top, width, height);
    const [words, cuts, blocks] = await Promise.all([
      wordsInZone(source, page, zone),
      zoneCuts(source, page, zone),
      pageTextBlocks(source, page.pageIndex),
    ]);
    const table = printedTable(words, zone);
    if (!table) return say(app, t('Aucun tableau reconnu dans la zone : tracez-la autour du texte du tableau.'));
    // The user may have gone on meanwhile.
    finishTyping(app);
    const edits = cuts.flatMap(({ key, cuts }) => {
      const block = blocks.find(block => block.key === key);
      return block ? { block, edit: withoutParts(makeEdit(block, editOf(page, block), {}), block, cuts) } : [];
    });
    for (const { block, edit } of edits) showSettling(app, pageId, block, edit);
    const box = {
      id: extraId('table'),
      kind: 'table',
      page: pageId,
      x: left,
      y: top,
      width,
      height,
      ...table,
      printedIn: zone,
      printedBy: edits.map(({ block }) => block.key),
    } as const;
    changeDraft(app, (pages, extras) => ({
      pages: changePage(
        edits.reduce((pages, { block, edit }) => withEdit(pages, pageId, edit, block), pages),
        pageId,
        ({ erasedZones = [] }) => ({ erasedZones: [...erasedZones, zone] }),
      ),
      additions: { ...extras, boxes: [...extras.boxes, box] },
    }));
    selectBox(app, box);
    app.set(editorUi, { tab: 'table' });
    say(
      app,
      t(
        'Tableau d’origine converti : {rows} ligne(s), {cols} colonne(s). Onglet Tableau : insérer ou supprimer des lignes et des colonnes.',
        { rows: table.cells.length, cols: table.cells[0]?.length ?? 0 },
      ),
    );
  });
