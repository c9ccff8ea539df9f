export async function textToPdf(text: string, title: string): Promise<Uint8Array> {
  throw new Error(`${title}: ${text.length}`);
}
