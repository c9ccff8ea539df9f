import { expect, test } from 'vitest';
import { photograph } from '../../../../../test/fixtures/photograph';
import { blackenJpeg } from './blackenJpeg';

// @ts-expect-error: it has no types
const { JpegImage } = await import('pdfjs-dist/legacy/image_decoders/pdf.image_decoders.mjs');

/** 32 × 16 pixels each. */
const FILES = {
  'with fewer samples for its colours':
    '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAA0JCgsKCA0LCgsODg0PEyAVExISEyccHhcgLikxMC4pLSwzOko+MzZGNywtQFdBRkxOUlNSMj5aYVpQYEpRUk//2wBDAQ4ODhMREyYVFSZPNS01T09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT0//wAARCAAQACADASIAAhEBAxEB/8QAFgABAQEAAAAAAAAAAAAAAAAAAAQG/8QAFhABAQEAAAAAAAAAAAAAAAAAABNh/8QAFQEBAQAAAAAAAAAAAAAAAAAAAAX/xAAWEQADAAAAAAAAAAAAAAAAAAAAFWH/2gAMAwEAAhEDEQA/AMxbS2oLFlhDC+6pfbS2oLFhDA6p/9k=',
  progressive:
    '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDABALDA4MChAODQ4SERATGCgaGBYWGDEjJR0oOjM9PDkzODdASFxOQERXRTc4UG1RV19iZ2hnPk1xeXBkeFxlZ2P/2wBDARESEhgVGC8aGi9jQjhCY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2P/wgARCAAQACADASEAAhEBAxEB/8QAFQABAQAAAAAAAAAAAAAAAAAABQD/xAAVAQEBAAAAAAAAAAAAAAAAAAAAA//aAAwDAQACEAMQAAABYLnKUIslD//EABcQAAMBAAAAAAAAAAAAAAAAAAABAgP/2gAIAQEAAQUC0ZdkWZs0RcEQZo//xAAWEQADAAAAAAAAAAAAAAAAAAAAAQL/2gAIAQMBAT8BtkMtEI//xAAVEQEBAAAAAAAAAAAAAAAAAAAAAv/aAAgBAgEBPwGkqS//xAAUEAEAAAAAAAAAAAAAAAAAAAAw/9oACAEBAAY/Ag//xAAWEAEBAQAAAAAAAAAAAAAAAAAAEQH/2gAIAQEAAT8hghqmqKKahqD/2gAMAwEAAgADAAAAEEhI/8QAFREBAQAAAAAAAAAAAAAAAAAAABH/2gAIAQMBAT8Qgoog/8QAFhEAAwAAAAAAAAAAAAAAAAAAAAER/9oACAECAQE/EGg9EosP/8QAFhABAQEAAAAAAAAAAAAAAAAAAQAh/9oACAEBAAE/EHCTNsxbOAnCzNkxZOBv/9k=',
  'of inks':
    '/9j/7gAOQWRvYmUAZAAAAAAC/9sAQwAbEhQXFBEbFxYXHhwbIChCKyglJShROj0wQmBVZWRfVV1baniZgWpxkHNbXYW1hpCeo6utq2eAvMm6pseZqKuk/9sAQwEcHh4oIyhOKytOpG5dbqSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSk/8AAFAgAEAAgBAEiAAIRAQMRAQQiAP/EABYAAQEBAAAAAAAAAAAAAAAAAAAGBf/EABsQAAEEAwAAAAAAAAAAAAAAAAABAxRhEhVS/8QAFAEBAAAAAAAAAAAAAAAAAAAAAP/EABYRAQEBAAAAAAAAAAAAAAAAAAATFf/aAA4EAQACEQMRBAAAPwCfzGZS6ZvhBpm+EGwTak+xPsQKECiazGZS6ZvhBpm+EGwTJ9ifYgUIFH//2Q==',
};

function pixels(file: Uint8Array): number[][] {
  const image = new JpegImage();
  image.parse(file);
  const data: Uint8Array = image.getData({ width: 32, height: 16, isSourcePDF: true });
  const count = data.length / (32 * 16);
  return Array.from({ length: 32 * 16 }, (_, pixel) => [...data.subarray(pixel * count, (pixel + 1) * count)]);
}

test.each(Object.entries(FILES))('a JPEG %s keeps its very pixels beside the shape', (_, base64) => {
  const file = new Uint8Array(Buffer.from(base64, 'base64'));
  const before = pixels(file);
  const rightHalf = [
    [0.5, 0],
    [1, 0],
    [1, 1],
    [0.5, 1],
  ] as const;
  const after = pixels(blackenJpeg(file, () => [rightHalf], 0));
  const isLeft = (_: unknown, pixel: number) => pixel % 32 < 16;
  expect(after.filter(isLeft)).toEqual(before.filter(isLeft));
  expect(new Set(after.filter((_, pixel) => pixel % 32 >= 16).map(String)).size).toBe(1);
});

test('a shape that ends within a block shows beside itself as little as it can', () => {
  const file = new Uint8Array(Buffer.from(FILES.progressive, 'base64'));
  const shape = [
    [0.6, 0],
    [1, 0],
    [1, 1],
    [0.6, 1],
  ] as const;
  const [before, after] = [pixels(file), pixels(blackenJpeg(file, () => [shape], 0))];
  const changes = before.flatMap((values, pixel) =>
    pixel % 32 < 19 ? values.map((value, index) => Math.abs(value - (after[pixel]?.[index] ?? 0))) : [],
  );
  expect(Math.max(...changes)).toBeLessThan(40);
});

test('where the ground goes on, nothing is left of what stood on it', () => {
  const whole = [
    [0, 0],
    [1, 0],
    [1, 1],
    [0, 1],
  ] as const;
  const darkest = (file: Uint8Array) => Math.min(...pixels(file).flat());
  expect(darkest(photograph(1))).toBeLessThan(30);
  expect(darkest(blackenJpeg(photograph(1), () => [whole], 'ground'))).toBeGreaterThan(225);
});
