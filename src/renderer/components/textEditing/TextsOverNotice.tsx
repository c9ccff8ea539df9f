import './TextsOverNotice.css';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { shownEditor } from '../../state/frame/frame';
import { aboutTextsOver, acceptTextsOver, textsOver } from '../../state/typing/textsOver';
import { goTo } from '../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { makeRoomFor } from './makeRoomFor';

/** What was saved, signed, sent or printed has texts that can't be read: it stays until they can, or the user closes it. */
export function TextsOverHost() {
  const isEditor = useSlice(shownEditor, Boolean);
  const hasSome = useSlice(textsOver).length > 0;
  return <div role="status">{hasSome && !isEditor && <TextsOverNotice />}</div>;
}

function TextsOverNotice() {
  const app = useAppWindow();
  const texts = useSlice(textsOver);
  const [first] = texts;
  return (
    <div className="texts-over">
      <Icon name="warning" />
      <p>{aboutTextsOver(texts)}</p>
      {first && (
        <Button
          onClick={() => {
            goTo(app, first.number - 1);
            makeRoomFor(app, first.pageId, first.edit);
          }}
        >
          {t('Rendre éditable et faire de la place')}
        </Button>
      )}
      <IconButton icon="dismiss" label={t('Fermer')} onClick={() => acceptTextsOver(app)} />
    </div>
  );
}
