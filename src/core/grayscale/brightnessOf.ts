import { readJpeg } from '../redaction/drawings/jpeg/readJpeg';
import { writeJpeg } from '../redaction/drawings/jpeg/writeJpeg';

/**
 * Most photographs are stored as brightness and two differences: without these they are grey, and lose nothing else.
 * Nothing for those that are stored otherwise. `transform` is what the PDF says of the colours.
 */
export async function brightnessOf(data: Uint8Array, transform?: number): Promise<Uint8Array | undefined> {
  const jpeg = readJpeg(data, transform);
  const [light, ...others] = jpeg.planes;
  if (!light || !jpeg.isTransformed || others.length !== 2) return undefined;
  if (light.width !== jpeg.width || light.height !== jpeg.height) return undefined;
  return writeJpeg({ ...jpeg, planes: [{ ...light, across: 1, down: 1 }], colorParts: [], isTransformed: false });
}
