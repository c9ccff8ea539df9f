/*
 * Shows the warning about texts that don't fit to be read, with a button that leads to the first
 * of them and one that accepts them all.
 */
import './TextsOverNotice.css';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { aboutTextsOver, acceptTextsOver } from '../../state/typing/tellTextsOver';
import { textsOver } from '../../state/typing/textsOver';
import { goTo } from '../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { makeRoomFor } from './makeRoomFor';

export default function TextsOverNotice() {
  const app = useAppWindow();
  const texts = useSlice(textsOver);
  // Undefined when the list is empty, and then the button is left out.
  const [first] = texts;
  return (
    <div className="texts-over">
      <Icon name="warning" />
      <p>{aboutTextsOver(texts)}</p>
      {first && (
        <Button
          onClick={() => {
            // Page numbers count from 1, goTo from 0: page 3 is reached as 2.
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
