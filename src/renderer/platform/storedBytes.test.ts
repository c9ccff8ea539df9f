/*
 * Follows one large document through reading, signing and saving, with the note of where its bytes
 * are stored passed on from each step to the next. Where the core can use that note, only the new
 * bytes travel; where it can't, each step falls back to sending everything.
 */
import { expect, test, vi } from 'vitest';
import { playPlatform } from '../../../test/playPlatform';
import type { StoredBytes } from '../../core/saving/fileVersion';
import type { SignatureRequest, SignatureResult } from '../../core/signing/request';

/**
 * Above the 1 MiB from which stored bytes are looked up, and below one piece of a save, so that a
 * full save is a single chunk.
 */
const SIZE = 2 * 1024 ** 2;

test.each([true, false])(
  'a large file is signed and saved, and sent only if the core can’t read it: %s',
  async canRead => {
    const opened = new Uint8Array(SIZE).fill(1);
    const sent: number[] = [];
    const { platform, core, files } = playPlatform({
      async signPdf({ pdf }: SignatureRequest, stored?: StoredBytes) {
        sent.push(pdf.length);
        // Null makes the caller ask again with the whole document, hence the lengths [0, SIZE].
        if (stored && !canRead) return null;
        return { kept: SIZE, bytes: Uint8Array.of(2, 3) } as SignatureResult;
      },
    });
    if (!canRead) vi.spyOn(core, 'saveStored').mockResolvedValue(false);
    const chunks = vi.spyOn(core, 'saveChunk');
    files.set('/a.pdf', opened);
    const { bytes: pdf } = await platform.readFile('/a.pdf');
    const { bytes } = await platform.signing.signPdf({ pdf });
    await platform.saveTo('/a.pdf', bytes);

    const signed = files.get('/a.pdf') as Uint8Array;
    expect(signed.length).toBe(SIZE + 2);
    expect([signed[0], signed[SIZE - 1], ...signed.subarray(SIZE)]).toEqual([1, 1, 2, 3]);
    expect(sent).toEqual(canRead ? [0] : [0, SIZE]);
    // The signed bytes begin with the stored ones, so saving skips SIZE and sends the 2 added
    // bytes, or else all SIZE + 2.
    expect(chunks.mock.lastCall?.[1].length).toBe(canRead ? 2 : SIZE + 2);
  },
);
