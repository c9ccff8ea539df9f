import { t } from '../../../i18n';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { useAppWindow } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { uprightBox } from '../../kit/pageLayers/uprightBox';

/** Over the header and the footer that the editor has given a page. */
export function BandZones({ frame }: { frame: PageFrame }) {
  const app = useAppWindow();
  const { id } = frame.page;
  const bands = frame.page.objects.filter(object => [`ae-header-${id}`, `ae-footer-${id}`].includes(object.id));
  return bands.map(band => (
    // biome-ignore lint/a11y/noStaticElementInteractions: the ribbon has a button for it
    <div
      key={band.id}
      className="advanced-band-zone"
      style={uprightBox(frame, band)}
      title={t('En-tête et pied de page : double-cliquez pour les modifier')}
      onDoubleClick={() => app.set(editorUi, { dialog: 'headerFooter' })}
    />
  ));
}
