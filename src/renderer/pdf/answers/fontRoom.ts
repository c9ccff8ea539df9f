let frame: HTMLIFrameElement | undefined;

/**
 * A document for the fonts of answers, and for the canvases that they are drawn on: whenever a font joins the page's own
 * document or leaves it, all text of the window is laid out anew.
 */
export function fontRoom(): Document {
  if (!frame?.contentDocument) {
    frame = document.createElement('iframe');
    frame.hidden = true;
    document.body.append(frame);
  }
  return frame.contentDocument ?? document;
}
