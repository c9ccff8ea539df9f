export async function xpsToPdf(bytes: Uint8Array, title: string, signal?: AbortSignal): Promise<Uint8Array> {
  throw new Error(`${bytes.length} ${title} ${signal?.aborted}`);
}
