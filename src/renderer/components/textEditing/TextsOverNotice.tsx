import './TextsOverNotice.css';
import { pageSpans } from '../../../core/document/pageSpans';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { shownEditor } from '../../state/frame/frame';
import { acceptTextsOver, textsOver } from '../../state/typing/textsOver';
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
  const numbers = [...new Set(texts.map(({ number }) => number))];
  const pages = pageSpans(numbers);
  return (
    <div className="texts-over">
      <Icon name="warning" />
      <p>
        {t(
          '{count|Page|Pages} {pages} : un texte modifié en recouvre un autre, et s’enregistre, s’envoie et s’imprime ainsi.',
          { count: numbers.length, pages },
        )}
      </p>
      {first && (
        <Button
          onClick={() => {
            goTo(app, first.number - 1);
            makeRoomFor(app, first.pageId, first.edit.id);
          }}
        >
          {t('Rendre éditable et faire de la place')}
        </Button>
      )}
      <IconButton icon="dismiss" label={t('Fermer')} onClick={() => acceptTextsOver(app)} />
    </div>
  );
}
