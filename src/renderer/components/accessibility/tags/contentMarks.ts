import { nodeContent, nodePages, type TagNode } from '../../../../core/accessibility/tags/tagTree';
import { reasonOf } from '../../../../shared/reasonOf';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { shownTag } from '../../../state/tags';
import { showRect } from '../../../state/viewer/showRect';
import type { AppWindow } from '../../../window/appWindow';
import { createPagePlaces } from './pagePlaces';
import { textFailure } from './tagWords';

const NO_TAG = { pageId: '', rects: [] };

/** Marks the content of one tag on the pages. `tell` gets the sentence that says what of it is seen. */
export function createContentMarks(app: AppWindow, tell: (sentence: string) => void) {
  const placesOf = createPagePlaces(app);
  /** The tag that was last asked for: only that counts. */
  let showing = 0;

  function clear() {
    showing++;
    app.set(shownTag, NO_TAG);
  }

  /** On the page with this index. */
  async function show(node: TagNode, index: number) {
    clear();
    const own = showing;
    const content = nodeContent(node);
    const wanted = new Set(content.flatMap(({ page, mcid }) => (page === index ? mcid : [])));
    if (!content.length) return tell(t('Balise sans texte (image, lien ou balise vide).'));
    if (!wanted.size) {
      const pages = [...nodePages(node)].map(page => page + 1).join(', ');
      return tell(t('Contenu sur d’autres pages ({pages}).', { pages }));
    }
    const page = app.get(documentState).pages[index];
    let trouble = '';
    const places = page
      ? await placesOf(page).catch(error => {
          trouble = textFailure(reasonOf(error));
          return [];
        })
      : [];
    if (own !== showing) return;
    if (trouble) return tell(trouble);
    const shown = places.filter(({ mcid }) => wanted.has(mcid));
    if (page) app.set(shownTag, { pageId: page.id, rects: shown.map(({ rect }) => rect) });
    if (shown[0]) showRect(app, index, shown[0].rect);
    const count = new Set(shown.map(({ mcid }) => mcid)).size;
    tell(
      count
        ? t('{found} contenu(s) surligné(s) dans la page.', { found: count })
        : t(
            'Contenu non trouvé dans la page affichée (enregistrez ou modifiez une balise pour que l’affichage suive).',
          ),
    );
  }

  return { placesOf, clear, show };
}
