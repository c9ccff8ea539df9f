import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import type { MenuEntriesProps } from '../../textEditing/paragraphBox';
import { openFontDialog } from '../letters/openFontDialog';
import { useFontChoices } from '../letters/useFontChoices';
import { runTool } from '../tools';

/** In the menu of the text that is being typed. */
export function FormatEntries({ entry }: MenuEntriesProps) {
  const app = useAppWindow();
  const fonts = useFontChoices();
  return (
    <>
      {entry(t('Police…'), () => openFontDialog(app, fonts))}
      {entry(t('Paragraphe…'), () => runTool(app, 'paragraph'))}
    </>
  );
}
