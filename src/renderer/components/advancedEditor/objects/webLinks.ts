// Links to web addresses, on texts and on added boxes. Each change is one step of undo.

import { changePage } from '../../../../core/document/pageList';
import type { Rgb } from '../../../../core/geometry/color';
import {
  applyMatrix,
  invertMatrix,
  mergeLineRects,
  normalizeRect,
  type Rect,
} from '../../../../core/geometry/geometry';
import { displaySize, displayTransform } from '../../../../core/geometry/pageSize';
import { newLinkId } from '../../../../core/links/newLink';
import { t } from '../../../i18n';
import { editBox, isNoop } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { changeDraft, say, selectedBox } from '../../../state/advancedEditor/editorUi';
import { documentState, sourceLookup } from '../../../state/document/document';
import { textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { rangeIn } from '../../kit/typedBox/boxPlaces';
import { formatLetters, type Target, targetParagraph } from '../target';
import { changeBox } from './changeBoxes';

const BLUE: Rgb = [5 / 255, 99 / 255, 193 / 255];

/** On the selected box, or the selected letters, or the whole paragraph. */
export async function layLink(app: AppWindow, url: string) {
  const box = app.get(selectedBox);
  if (box) {
    changeBox(app, box.id, box => ({ ...box, link: url }));
    return say(app, t('Lien posé sur l’objet sélectionné.'));
  }
  const target = targetParagraph(app);
  if (!target) return say(app, t('Lien : cliquez d’abord dans un paragraphe ou sélectionnez un objet.'));
  const letters = selectedLetters(app, target.pageId);
  const rects = letters.length ? letters : [await boxOf(app, target)];
  changeDraft(app, (pages, extras) => {
    const links = rects.map(rect => ({ id: newLinkId(), rect, target: { kind: 'url', url } as const }));
    return {
      pages: changePage(pages, target.pageId, ({ newLinks }) => ({ newLinks: [...newLinks, ...links] })),
      additions: { ...extras, links: [...extras.links, ...links.map(({ id }) => id)] },
    };
  });
  if (letters.length) formatLetters(app, { color: BLUE, underline: true });
  say(app, t('Lien vers {url} posé (écrit dans le PDF à la fermeture de l’éditeur).', { url }));
}

/** In page space, one rectangle for each line. Letters are selected only where they are being typed. */
function selectedLetters(app: AppWindow, pageId: string): Rect[] {
  const { typed } = app.get(textEditing);
  const [start, end] = typed?.history.present.selected ?? [0, 0];
  const field = document.querySelector<HTMLElement>('.advanced-editor .typed-paragraph[contenteditable]');
  const sheet = field?.closest('.viewer-page')?.getBoundingClientRect();
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (start === end || !field || !sheet || !size) return [];
  const scale = sheet.width / displaySize(size, page.rotation).width;
  const toPage = invertMatrix(displayTransform(size, page.rotation, scale));
  const rects = Array.from(rangeIn(field, [start, end]).getClientRects())
    .filter(({ width, height }) => width > 1 && height > 1)
    .map(
      ({ left, top, right, bottom }): Rect => [
        left - sheet.left,
        top - sheet.top,
        right - sheet.left,
        bottom - sheet.top,
      ],
    );
  return mergeLineRects(rects).map(([x1, y1, x2, y2]) =>
    normalizeRect(...applyMatrix(toPage, [x1, y1]), ...applyMatrix(toPage, [x2, y2])),
  );
}

/** As it will be written. */
async function boxOf(app: AppWindow, { pageId, block, edit }: Target): Promise<Rect> {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const box = source && !isNoop(edit, block) && (await editBox(source, page.pageIndex, edit));
  return box || block.bbox;
}

export const unlinkBox = (app: AppWindow, id: string) => changeBox(app, id, ({ link: _, ...box }) => box);

export const removeLink = (app: AppWindow, id: string) =>
  changeDraft(app, (pages, extras) => ({
    pages: pages.map(page =>
      page.newLinks.some(link => link.id === id)
        ? { ...page, newLinks: page.newLinks.filter(link => link.id !== id) }
        : page,
    ),
    additions: { ...extras, links: extras.links.filter(other => other !== id) },
  }));
