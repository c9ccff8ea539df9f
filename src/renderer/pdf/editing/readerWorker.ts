// Reads the pages that are being edited, and makes their previews.

import { createAnswerer } from '../../../shared/workerCalls';
import { plugFonts, takeReply } from '../workers/askPage';
import { takePiece } from '../workers/filePieces';
import { createEditedPageReader } from './createEditedPageReader';
import type { ToReader } from './pageReader';

/**
 * Filled here piece by piece, and read and emptied by the reader: both must have the same map.
 */
const files = new Map<string, Uint8Array>();
const answer = createAnswerer(createEditedPageReader(files), (reply, transfer) => postMessage(reply, { transfer }));

plugFonts();

addEventListener('message', ({ data }: MessageEvent<ToReader>) => {
  // Pieces and replies are taken in without an answer; whatever else comes is a question for the
  // reader.
  if (data.type === 'piece') takePiece(files, data);
  else if (data.type === 'reply') takeReply(data);
  else void answer(data);
});
