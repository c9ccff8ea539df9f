import { useCallback, useEffect } from 'react';
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import { t } from '../../../i18n';
import type { TypedObject } from '../../../state/addedObjects';
import { documentState } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { useReadingColors } from '../../kit/pageLayers/readingColors';
import { uprightBox } from '../../kit/pageLayers/uprightBox';
import { showSelection } from '../../kit/typedBox/boxPlaces';
import { ON_ITS_OWN } from '../../kit/typedBox/onItsOwn';
import { TypedField } from '../../kit/typedBox/TypedField';
import { useTypedBox } from '../../kit/typedBox/useTypedBox';
import { ObjectPicture } from '../ObjectPicture';
import { fillText } from './fillText';
import { textBox } from './textBox';
import { fitTyped } from './typeText';

/** An added text, typed where it stands. It is drawn as it is becoming. */
export function TypedText({ frame, typed }: { frame: PageFrame; typed: TypedObject }) {
  const app = useAppWindow();
  const colors = useReadingColors();
  const language = useSlice(documentState, ({ extras }) => extras.info.language);
  const { scale } = frame;
  const { object, selected } = typed.history.present;
  const { style, spans } = object;
  const fill = useCallback((box: HTMLElement) => fillText(box, object, scale), [object, scale]);
  const box = useTypedBox({ text: () => textBox(app), fill, selected, state: object });

  useEffect(() => void loadFaces(style, spans).then(loaded => loaded.length && fitTyped(app)), [app, style, spans]);

  return (
    <div className="typing-frame" style={uprightBox(frame, object)} {...ON_ITS_OWN}>
      <div className="typed-object">
        <ObjectPicture object={object} scale={scale} />
      </div>
      {!object.text && <span className="typed-hint">{t('Tapez le texte à ajouter…')}</span>}
      <TypedField
        ref={box}
        className="typed-text"
        spellCheck
        lang={language}
        onFocus={event => showSelection(event.currentTarget, selected)}
        style={{ caretColor: colors.shown(style.color) }}
      />
    </div>
  );
}
