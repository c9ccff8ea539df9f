import { CMAPS_FOLDER, setCMapSource } from '../../core/pdfFonts/cmapSource';
import { WORDS_FILE } from '../../core/text/hyphens/wordList';
import { setWordSource } from '../../core/text/hyphens/wordSource';
import { loadOnce } from '../pdf/workers/loadOnce';

/** What text is read with, for this page or worker: each file is fetched once it is needed. */
export function plugTextSources() {
  setCMapSource(fileName => fetchAtOnce(`${CMAPS_FOLDER}/${fileName}`));
  setWordSource(() => fetchAtOnce(WORDS_FILE));
}

/** For a page on which text is typed: were the words asked for only when they are needed, it would stand still. */
export const fetchWords = loadOnce(async () => {
  const response = await fetch(`/${WORDS_FILE}`);
  if (!response.ok) throw new Error(`${WORDS_FILE}: ${response.status}`);
  const bytes = new Uint8Array(await response.arrayBuffer());
  setWordSource(() => bytes);
});

/** Whoever asks stands still meanwhile: for a few kilobytes of a CMap, or two megabytes of words, from the program itself. */
function fetchAtOnce(path: string): Uint8Array | null {
  const request = new XMLHttpRequest();
  request.open('GET', `/${path}`, false);
  const isWorker = typeof document === 'undefined';
  // A page that waits may only ask for text. In this encoding each character keeps its byte in its lower half.
  if (isWorker) request.responseType = 'arraybuffer';
  else request.overrideMimeType('text/plain; charset=x-user-defined');
  request.send();
  if (request.status !== 200) return null;
  if (isWorker) return new Uint8Array(request.response);
  const { responseText: text } = request;
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < bytes.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}
