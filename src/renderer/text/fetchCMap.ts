import { CMAPS_FOLDER, type CMapSource } from '../../core/pdfFonts/cmapSource';

/** The page stands still meanwhile: for a few kilobytes from the program itself, once, and only for East Asian text. */
export const fetchCMap: CMapSource = fileName => {
  const request = new XMLHttpRequest();
  request.open('GET', `/${CMAPS_FOLDER}/${fileName}`, false);
  // A page that waits may only ask for text. In this encoding each character keeps its byte in its lower half.
  request.overrideMimeType('text/plain; charset=x-user-defined');
  request.send();
  return request.status === 200 ? Uint8Array.from(request.responseText, character => character.charCodeAt(0)) : null;
};
