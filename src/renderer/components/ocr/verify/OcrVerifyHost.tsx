import { inflate } from '../../../../core/geometry/geometry';
import { displaySize, pageSize } from '../../../../core/geometry/pageSize';
import { type Doubt, fixWords } from '../../../../core/ocr/words/doubts';
import { dictionaryForm } from '../../../../core/ocr/words/unknownWords';
import { readingOf } from '../../../../core/text/ocrWord';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { recognition } from '../../../state/ocr/recognition';
import { loadFrenchSpeller } from '../../../state/spelling/speller';
import { goTo } from '../../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { PagePart } from '../../kit/pages/PagePart';
import { OcrVerifyDialog } from './OcrVerifyDialog';

export function OcrVerifyHost() {
  const app = useAppWindow();
  const pages = useSlice(documentState, state => state.pages);
  return (
    <OcrVerifyDialog
      pages={pages}
      picture={doubt => <WordPicture {...doubt} />}
      suggestions={suggestionsFor}
      addWord={text => void addToDictionary(text)}
      onFix={(words, text) => app.doc.update(pages => fixWords(pages, words, text))}
      onShow={pageId =>
        goTo(
          app,
          pages.findIndex(page => page.id === pageId),
        )
      }
      onClose={() => app.set(recognition, { verifying: false })}
    />
  );
}

/** Punctuation that was read with a word stays around it. */
async function suggestionsFor(text: string) {
  const form = dictionaryForm(text);
  const found = form ? await (await loadFrenchSpeller()).suggestions(form) : [];
  return found.map(suggestion => text.replace(form, () => suggestion));
}

const addToDictionary = async (text: string) =>
  (await loadFrenchSpeller()).addWord(dictionaryForm(text)).catch(console.error);

/** Around the word, in points. */
const MARGIN = 4;
/** The room that a picture has, in pixels. */
const ROOM = { width: 480, height: 112 };
const USUAL_SCALE = 3;

function WordPicture({ pageId, word }: Doubt) {
  const app = useAppWindow();
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page ?? { pageIndex: 0 });
  if (!page || !source || !size) return null;
  const rect = inflate(word.rect, MARGIN);
  const { width, height } = displaySize(pageSize(rect, size.rotate), page.rotation);
  const scale = Math.min(USUAL_SCALE, ROOM.width / width, ROOM.height / height);
  const label = t('Mot scanné : {text}', { text: readingOf(word) });
  return <PagePart page={page} source={source} scale={scale} size={size} rect={rect} label={label} />;
}
