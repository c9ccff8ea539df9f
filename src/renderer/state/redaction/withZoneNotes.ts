import { zoneStyle, zoneText } from '../../../core/redaction/coverStyle';
import { zonesOf } from '../../../core/redaction/zones';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { documentState } from '../document/document';
import { aboutMarkedWhole } from './goingWhole';
import { loadRedactionStyle } from './redactionStyle';

/**
 * What a user is told of his zones, and first what he can't see of them: which text their covers get that he has chosen for
 * another document, and what goes that lies beside them.
 */
export const withZoneNotes = (app: AppWindow, message: string): string =>
  message && [aboutCoverText(app), aboutMarkedWhole(app), message].filter(Boolean).join(' ');

function aboutCoverText(app: AppWindow) {
  const { extras, pages } = app.get(documentState);
  const style = loadRedactionStyle();
  const text = style.text.trim();
  const isWritten = () =>
    pages
      .flatMap(zonesOf)
      .some(zone => !zone.onlyComments && zoneText(zoneStyle(style, zone.look), zone.text) === text);
  if (!text || extras.redactionStyle || !isWritten()) return '';
  return t(
    'Les caches porteront « {text} », le texte choisi pour un autre document : Protection › Apparence le change.',
    { text },
  );
}
