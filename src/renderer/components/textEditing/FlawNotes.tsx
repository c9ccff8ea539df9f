import { useEffect, useState } from 'react';
import type { PageRef } from '../../../core/document/pageRef';
import { transformRect } from '../../../core/geometry/geometry';
import type { EditFlaws } from '../../../core/text/edits/editFlaws';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import type { Off } from '../../../shared/signal';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { editFlaws } from '../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../pdf/opening/source';
import { textFlow } from '../../state/advancedEditor/textFlow';
import { shownEditor } from '../../state/frame/frame';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { whenFound } from '../kit/whenFound';
import { makeRoomFor } from './makeRoomFor';
import { useEditedBoxes } from './useEditedBoxes';

/** Who types faster would only keep the worker busy. */
const PAUSE_MS = 200;

/** What won't come out right of the page's edited paragraphs, as far as that is known. */
export function useEditFlaws({ pageIndex, textEdits, size }: PageRef, source: DocumentSource) {
  const app = useAppWindow();
  const [flaws, setFlaws] = useState<readonly EditFlaws[]>([]);
  useEffect(() => {
    let stop: Off | undefined;
    const find = () => editFlaws(source, { pageIndex, textEdits, size });
    const pause = setTimeout(() => {
      // In the advanced editor, what is below makes room first, which gives another page.
      const settling = app.get(textFlow).follower?.settle();
      stop = whenFound(settling ? settling.then(find, find) : find(), setFlaws);
    }, PAUSE_MS);
    return () => {
      clearTimeout(pause);
      stop?.();
    };
  }, [app, pageIndex, textEdits, size, source]);
  return flaws;
}

/** What is wrong, and what to do. */
const wordsOf = ({ isOver, isCrowded, isCut, missing, isScan }: EditFlaws) => [
  ...(isOver
    ? [
        isScan
          ? t('Ce texte recouvre ce qui est à côté de lui : raccourcissez-le, ou allez à la ligne avec Entrée.')
          : t('Ce texte en recouvre un autre : raccourcissez-le, ou déplacez l’un des deux.'),
      ]
    : []),
  ...(isCrowded ? [t('Ce texte manque de place : raccourcissez-le, ou faites-lui de la place.')] : []),
  ...(isCut
    ? [
        isScan
          ? t('Ce texte dépasse de la page : raccourcissez-le, ou allez à la ligne avec Entrée.')
          : t('Ce texte dépasse de la page : raccourcissez-le, ou déplacez-le.'),
      ]
    : []),
  ...(missing.length
    ? [
        t('Aucune police installée ne contient « {letters} », qui sera imprimé autrement : remplacez-le.', {
          letters: missing.join(' '),
        }),
      ]
    : []),
];

interface FlawNotesProps {
  frame: PageFrame;
  /** The paragraph that is being typed: its own editor tells of that one. */
  typedKey: string | undefined;
  /** With another tool in hand, a sign has to do. */
  isBrief: boolean;
}

/** Beside each corrected paragraph that won't come out right. */
export function FlawNotes({ frame, typedKey, isBrief }: FlawNotesProps) {
  const { page, source, toLayer } = frame;
  const boxes = useEditedBoxes(frame);
  return useEditFlaws(page, source).map(flaws => {
    const edit = page.textEdits.find(({ id }) => id === flaws.id);
    const box = edit && boxes.get(edit);
    if (!box || flaws.id === typedKey) return null;
    const { left, top, width } = boxOfRect(transformRect(toLayer, box));
    return (
      <div key={flaws.id} className="paragraph-flaws" style={{ left, top, width }}>
        {isBrief ? (
          <p
            className="paragraph-notice flaw"
            role="note"
            title={wordsOf(flaws).join('\n')}
            aria-label={wordsOf(flaws).join(' ')}
          >
            <Icon name="warning" />
          </p>
        ) : (
          <div className="paragraph-notices" role="note">
            <FlawWords flaws={flaws} pageId={page.id} />
          </div>
        )}
      </div>
    );
  });
}

/** The advanced editor makes room for a text that has none. */
export function FlawWords({ flaws, pageId }: { flaws: EditFlaws; pageId: string }) {
  const app = useAppWindow();
  const isEditor = useSlice(shownEditor, Boolean);
  const { id, isOver, isCrowded, isCut, isScan } = flaws;
  return (
    <>
      {wordsOf(flaws).map(sentence => (
        <p key={sentence} className="paragraph-notice flaw">
          {sentence}
        </p>
      ))}
      {(isOver || isCrowded || isCut) && !isScan && !isEditor && (
        <Button
          className="make-room"
          onMouseDown={event => event.preventDefault()}
          onClick={click => {
            // The page below would be selected.
            click.stopPropagation();
            makeRoomFor(app, pageId, { id });
          }}
        >
          {t('Rendre éditable et faire de la place')}
        </Button>
      )}
    </>
  );
}
