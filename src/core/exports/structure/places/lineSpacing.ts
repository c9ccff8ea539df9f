/** What a single line takes in Word, in text sizes. */
const LINE_HEIGHTS: Readonly<Record<string, number>> = {
  Calibri: 1.22,
  Arial: 1.15,
  'Times New Roman': 1.15,
  'Courier New': 1.13,
  Verdana: 1.22,
  Tahoma: 1.21,
  Georgia: 1.14,
  'Segoe UI': 1.33,
  'DejaVu Sans': 1.164,
  'DejaVu Serif': 1.164,
  Cambria: 1.172,
  Amiri: 1.758,
};

/** So that a page still holds what it held: 240 is a single line. */
export const lineSpacing = (pitch: number, font: string) =>
  Math.round(Math.max(0.8, pitch / (LINE_HEIGHTS[font] ?? 1.17)) * 240);
