import './pages.css';
import { t } from '../../../i18n';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { useAppWindow } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageFrame';
import { uprightBox } from '../../kit/uprightBox';

/** The header and footer of a page, which its still layers draw: a double click leads to their dialog. */
export function BandLayer({ frame }: { frame: PageFrame }) {
  const app = useAppWindow();
  const bands = frame.page.objects.filter(({ id }) => /^ae-(?:header|footer)-/.test(id));
  return bands.map(band => (
    <div
      key={band.id}
      className="advanced-band"
      style={uprightBox(frame, band)}
      title={t('En-tête et pied de page : double-cliquez pour les modifier')}
      onDoubleClick={() => app.set(editorUi, { dialog: 'bands' })}
    />
  ));
}
