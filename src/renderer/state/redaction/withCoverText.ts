import { zoneStyle, zoneText } from '../../../core/redaction/coverStyle';
import { zonesOf } from '../../../core/redaction/zones';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { documentState } from '../document/document';
import { loadRedactionStyle } from './redactionStyle';

/** What a user is told of his zones, and first which text their covers get that he has chosen for another document. */
export function withCoverText(app: AppWindow, message: string): string {
  const { extras, pages } = app.get(documentState);
  const style = loadRedactionStyle();
  const text = style.text.trim();
  const isWritten = () =>
    pages
      .flatMap(zonesOf)
      .some(zone => !zone.onlyComments && zoneText(zoneStyle(style, zone.look), zone.text) === text);
  if (!message || !text || extras.redactionStyle || !isWritten()) return message;
  const sentence = t(
    'Les caches porteront « {text} », le texte choisi pour un autre document : Protection › Apparence le change.',
    { text },
  );
  return `${sentence} ${message}`;
}
