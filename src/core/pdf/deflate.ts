import { joinBytes } from '../../shared/joinBytes';

/** As /FlateDecode wants it. The browser's own packer takes a third of the time of one in script. */
export async function deflate(data: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const { writable, readable } = new CompressionStream('deflate');
  const writer = writable.getWriter();
  const written = Promise.all([writer.write(data), writer.close()]);
  const parts: Uint8Array[] = [];
  for await (const part of readable) parts.push(part);
  await written;
  return joinBytes(parts);
}
