import { clamp } from '../../../shared/clamp';

/** Of pages that become pictures. */
export const [LEAST_DPI, USUAL_DPI, MOST_DPI] = [72, 150, 600];

/** An empty field stands for the usual one. */
export const resolutionOf = (dpi: number) => clamp(Math.round(dpi) || USUAL_DPI, LEAST_DPI, MOST_DPI);
