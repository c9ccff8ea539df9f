// What can be done with an area of a page. Each answers false when it was not done; the status line says why.
import type { TextMark } from '../../../core/comments/annotation';
import { totalRotation } from '../../../core/document/pageSize';
import { visualSize } from '../../../core/document/viewGeometry';
import { encodePng } from '../../../core/images/encodePng';
import { newBookmarkId } from '../../../core/links/bookmarks';
import {
  newRecognitionZone,
  type RecognitionKind,
  recognitionLabel,
  withZones,
} from '../../../core/ocr/recognitionZones';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import { wordsUnder } from '../../pdf/reading/pageWords';
import { baseName, documentState, sourceLookup } from '../../state/document/document';
import { isDenied } from '../../state/document/protection';
import { loadBookmarks, pageNumbers } from '../../state/document/sourceLists';
import { panelState } from '../../state/frame/panels';
import { setNotice, setStatus } from '../../state/frame/status';
import { bookmarksUi } from '../../state/links';
import { stampDialog } from '../../state/stamps/stampDialog';
import { chooseTool } from '../../state/tools';
import { displayPages } from '../../state/viewer/viewer';
import type { PickedZone } from '../../state/viewer/zonePick';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { placeObjects } from '../addedObjects/editObjects';
import { copyPicture } from '../addedObjects/pictureClipboard';
import { imageObject } from '../addedObjects/pictures';
import { saveMade } from '../files/saving/writeMade';
import { changeBookmarks } from '../links/newBookmarks';
import { printZone } from '../printing/openPrint';
import { oneLine } from '../textSelection/selectedText';
import { areaPicture } from './areaPicture';

export interface AreaAction {
  id: string;
  label: string;
  title: string;
  run(app: ActionWindow, area: PickedZone): unknown;
  /** There is nothing to read in the dialog afterwards. */
  closes?: true;
  /** What comes once the dialog has gone. */
  then?(app: AppWindow, area: PickedZone): void;
}

function refuse(app: AppWindow, reason: string) {
  setNotice(app, reason);
  return false;
}

/** The page as it is shown, with its file and its whole rotation. */
function placeOf(app: AppWindow, { pageId }: PickedZone) {
  const page = app.get(displayPages).find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const size = page && sizeIn(source, page);
  return source && size && { page, source, rotation: totalRotation(size, page.rotation) };
}

const numberOf = (app: AppWindow, { pageId }: PickedZone) => app.get(pageNumbers).get(pageId) ?? 0;

/** Hands the picture of the area on, if there may be one. */
async function withPicture(
  app: ActionWindow,
  area: PickedZone,
  use: (png: Uint8Array<ArrayBuffer>) => Promise<unknown>,
  { tooSmall = t('Zone trop petite.'), transparent = false } = {},
) {
  if (placeOf(app, area)?.source.rights?.copying === false)
    return refuse(app, t('L’auteur de ce document interdit la copie de son contenu.'));
  const png = await areaPicture(app, area, { transparent });
  return png ? use(png) : refuse(app, tooSmall);
}

const copyArea = (app: ActionWindow, area: PickedZone) =>
  withPicture(app, area, async png => {
    await copyPicture(app, png, visualSize(area.rect, placeOf(app, area)?.rotation ?? 0));
    setStatus(app, t('Image de la zone copiée : collez-la (Ctrl + V) dans Word, Outlook…'));
  });

export const copyFromBar = (app: AppWindow, area: PickedZone) =>
  app.run(t('Copier en image'), inner => copyArea(inner, area));

const saveArea = (app: ActionWindow, area: PickedZone) =>
  withPicture(app, area, async png => {
    const name = t('{baseName} - zone page {x}', { baseName: app.get(baseName), x: numberOf(app, area) });
    const where = await saveMade(app, png, `${name}.png`, { name: t('Image PNG'), extensions: ['png'] });
    if (where) setStatus(app, t('Image enregistrée : {where}', { where }));
  });

/** Opens « Mes tampons », where it gets its name. It is as large as the area, without its paper. */
export const stampArea = (app: ActionWindow, area: PickedZone) =>
  withPicture(
    app,
    area,
    async png => {
      const name = t('Zone de la page {x}.png', { x: numberOf(app, area) });
      const { isBlank, stampFromFile } = await import('../../pdf/pictures/stampFiles');
      if (await isBlank(png))
        return refuse(app, t('Cette zone est vide : tracez-la autour de ce qui doit devenir un tampon.'));
      const { image, ...stamp } = await stampFromFile(name, png);
      const size = visualSize(area.rect, placeOf(app, area)?.rotation ?? 0);
      app.set(stampDialog, { open: { draft: { ...stamp, ...(image && { image: { ...image, ...size } }) } } });
    },
    { tooSmall: t('Zone trop petite pour un tampon.'), transparent: true },
  );

const LONGEST_TITLE = 80;

async function bookmarkArea(app: AppWindow, area: PickedZone) {
  const place = placeOf(app, area);
  if (!place) return false;
  const { pageId, rect } = area;
  const { edition } = app.get(documentState);
  const x = numberOf(app, area);
  const rotation = place.rotation as TextMark['rotation'] | 0;
  const text = await wordsUnder(place, { quads: [rect], ...(rotation && { rotation }) });
  const title = oneLine(text).slice(0, LONGEST_TITLE) || t('Zone, page {x}', { x });
  const tree = await loadBookmarks(app);
  if (app.get(documentState).edition !== edition) return false;

  const id = newBookmarkId();
  const view = ['FitR', ...rect.map(Math.round)];
  changeBookmarks(app, [...tree, { id, title, pageId, view, open: false, children: [] }]);
  app.set(bookmarksUi, { selectedId: id });
  app.set(panelState, { open: 'bookmarks' });
  setStatus(app, t('Signet « {title} » : il affiche cette zone de la page {x}.', { title, x }));
  return true;
}

function coverArea(app: AppWindow, area: PickedZone) {
  const place = placeOf(app, area);
  if (!place) return false;
  const white = new Uint8Array(4 * 2 * 2).fill(255);
  const bytes = encodePng(white, 2, 2, { mode: 'gray', level: 9, filter: 'none', interlace: false });
  const cover = imageObject({ format: 'png', bytes }, area.rect, place.rotation);
  if (!placeObjects(app, area.pageId, [cover])) return false;
  chooseTool(app, 'select');
  setStatus(app, t('Zone effacée par un cache blanc (un objet : sélectionnez-le pour le déplacer ou le supprimer).'));
  return true;
}

export function addRecognitionZone(app: AppWindow, area: PickedZone, kind: RecognitionKind) {
  const { pageId, rect } = area;
  app.doc.updateExtras(extras => {
    const present = extras.recognitionZones?.[pageId] ?? [];
    return withZones(extras, { [pageId]: [...present, newRecognitionZone(rect, kind)] });
  });
  setStatus(
    app,
    t(
      '{x} ajoutée page {page} : suivie par l’OCR et la conversion vers Word ou Excel (clic droit sur la zone : la retirer).',
      { x: t(recognitionLabel(kind)), page: numberOf(app, area) },
    ),
  );
}

/** Those of the dialog, in its order. */
export const AREA_ACTIONS: readonly AreaAction[] = [
  {
    id: 'copy',
    label: t('Copier en image'),
    title: t('Image de la zone dans le presse-papiers, à coller dans Word, un e-mail…'),
    run: copyArea,
  },
  {
    id: 'save',
    label: t('Enregistrer l’image…'),
    title: t('Fichier PNG de la zone (216 ppp).'),
    run: saveArea,
  },
  {
    id: 'stamp',
    label: t('En faire un tampon'),
    title: t('Ajouter la zone à vos tampons (cachet, logo, signature scannée).'),
    run: stampArea,
    closes: true,
  },
  {
    id: 'bookmark',
    label: t('Signet sur cette zone'),
    title: t('Nouveau signet qui affiche exactement cette zone (titre : son texte, s’il y en a).'),
    run: (app, area) => mayDo(app, 'bookmarkFromSelection', t('Signet sur cette zone')) && bookmarkArea(app, area),
    closes: true,
  },
  {
    id: 'print',
    label: t('Imprimer la zone…'),
    title: t('Boîte Imprimer avec cette zone seule.'),
    run: app => mayDo(app, 'print', t('Imprimer la zone…')),
    closes: true,
    then: printZone,
  },
  {
    id: 'erase',
    label: t('Effacer (cache blanc)'),
    title: t(
      'Poser un rectangle blanc sur la zone : le contenu est masqué, pas retiré du fichier (pour le retirer : caviarder).',
    ),
    run: coverArea,
    closes: true,
  },
];

/** What the author forbids to a command, he forbids to what does the same here. */
function mayDo(app: AppWindow, command: Parameters<typeof isDenied>[1], label: string) {
  return !isDenied(app, command) || refuse(app, t('L’auteur de ce document n’autorise pas « {label} ».', { label }));
}
